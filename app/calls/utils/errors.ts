/** Why a call was left for its user. They are told apart by identity. */

export const userRemovedFromChannelErr = new Error('user was removed from channel');
export const userLeftChannelErr = new Error('user has left channel');
export const hostRemovedErr = new Error('user was removed by host');

/** The calls plugin doesn't let the user join. Its message is for people. */
export class JoinRefusal extends Error {}
