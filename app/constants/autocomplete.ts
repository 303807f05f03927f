/** Every mention of a username in a text. The first group is the name; full stops after it don't belong to it. */
export const MENTIONS_REGEX = /(?<![a-z0-9_])_*@([\p{L}0-9._-]*[\p{L}0-9_-])/giu;

/** Every "@channel", "@all" or "@here" that isn't the start of a longer name. The first group is the word. */
export const SPECIAL_MENTIONS_REGEX = /(?<![a-z0-9_])_*@(channel|all|here)(?![._-]*[a-z0-9])/gi;
