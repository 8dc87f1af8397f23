#pragma once
#include <string>
#include <string_view>

// Messages are declared here and elsewhere in headers, and included in .cpp files: each .pb.h costs two seconds.
namespace google::protobuf {
class EnumDescriptor;
class Message;
}  // namespace google::protobuf
namespace wire {
enum ErrorCode : int;
class Route;
}  // namespace wire

using google::protobuf::Message;

// "CLogin": how requests, answers and pushes are called on the wire.
const std::string& MessageName(const Message&);

// Where a request goes; none for all that is no request.
const wire::Route* FindRoute(const Message&);

// The empty message of that name on the wire, which lives as long as the process; none for an unknown name.
const Message* FindMessage(std::string_view name);

// The library reads a schema when one of its messages is first used: up to 13 ms, which a tap would feel. This reads
// those of the game's own requests, on any thread.
void ReadSchemas();

// "ProfileNotExistsError" for PROFILE_NOT_EXISTS_ERROR: the text of a value in headers, statistics and logs. A number
// without a name gives its digits.
std::string ValueName(const google::protobuf::EnumDescriptor*, int value);
std::string ErrorName(wire::ErrorCode);
