/**
 * Every mention of a username in a text. The first group is the name; full stops after it don't belong to it. Nor do Thai
 * and East Asian letters, which may follow without a blank.
 */
export const MENTIONS_REGEX =
  /(?<![A-Za-z0-9_])_*@((?:(?![\u0e00-\u0e7f\u3005-\u30ff\u3400-\u9fff\uac00-\ud7a3])[\u0345\p{L}\d._-])+)(?<!\.)/gu;

/** Every "@channel", "@all" or "@here" that isn't the start of a longer name. The first group is the word. */
export const SPECIAL_MENTIONS_REGEX = /(?<![a-z0-9_])_*@(channel|all|here)(?![._-]*[a-z0-9])/gi;

// The patterns below find what somebody is typing. Match them against the text before the caret.

/** The second group is what follows the last "@" of the last line, blanks included. Japanese keyboards also write "＠". */
export const AT_MENTION_REGEX = /(?<!\w)([@＠]([^@＠\r\n]*))$/;

/** The first group is what follows "from:". */
export const AT_MENTION_SEARCH_REGEX = /(?<!\w)from[:：]\s*(?!\s)([^\r\n]*)$/i;

/** The second group is what follows the last "~" of the last line, blanks included. */
export const CHANNEL_MENTION_REGEX = /(?<!\w)(~([^~\r\n]*))$/;

/** Like `CHANNEL_MENTION_REGEX`, but only from the second character after the "~" on. */
export const CHANNEL_MENTION_REGEX_DELAYED = /(?<!\w)(~([^~\r\n]{2,}))$/;

/** The first group is what follows "in:" or "channel:". A Turkish keyboard's capital "i" is "İ". */
export const CHANNEL_MENTION_SEARCH_REGEX = /(?<!\w)(?:[iİ]n|channel)[:：]\s*(?!\s)([^\r\n]*)$/i;

/**
 * The first group is what follows a ":" at the start of a word, or after the "+" or "-" with which a reaction begins. In
 * many scripts a word may also stand right before it, but no number, which makes it a time.
 */
export const EMOJI_NAME_REGEX = /(?<=^|\s|^[+-]|[^\p{ASCII}\p{Script=Latin}\p{Script=Inherited}\p{N}]):([^:\s]*)$/u;

/** The greatest height of a list of suggestions. */
export const MAX_LIST_HEIGHT = 230;

/** How much lower the list is on a tablet in landscape, where the keyboard leaves little room. */
export const MAX_LIST_TABLET_DIFF = 90;
