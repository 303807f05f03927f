/** Every mention of a username in a text. The first group is the name; full stops after it don't belong to it. */
export const MENTIONS_REGEX = /(?<![a-z0-9_])_*@([\p{L}0-9._-]*[\p{L}0-9_-])/giu;
