#pragma once
#include <string>
#include <string_view>

// Headers only declare protocol messages, and .cpp files include their .pb.h, because each of these costs two seconds
// of compile time.
namespace google::protobuf {
class EnumDescriptor;
class Message;
}  // namespace google::protobuf
namespace wire {
enum ErrorCode : int;
class Route;
}  // namespace wire

using google::protobuf::Message;

// Returns the name of a message on the wire, such as "CLogin".
const std::string& MessageName(const Message&);

// Returns where a request is sent. Null if the message is not a request, or if the build's settings disable its
// service.
const wire::Route* FindRoute(const Message&);

// Returns an empty message of the class with this name on the wire, or null if the name is unknown. It lives as long as
// the process.
const Message* FindMessage(std::string_view name);

// The protobuf library reads a schema when one of its messages is first used. This takes up to 13 ms, which could delay
// the reaction to a tap. ReadSchemas reads the schemas of the game's requests in advance; it may be called on any
// thread.
void ReadSchemas();

// Returns the text of an enum value for headers, statistics and logs: "ProfileNotExistsError" for
// PROFILE_NOT_EXISTS_ERROR. Values without a name give their number.
std::string ValueName(const google::protobuf::EnumDescriptor*, int value);
std::string ErrorName(wire::ErrorCode);
