'use strict';
// The duels' requests outside their sessions; ../duel.js has the rest.
module.exports = {
  CPvpMatchPing: ({ ask }) => ask,
  CPvpRoomPing: ({ ask }) => ask,
};
