/**
 * Collects the users, channels and emoji that texts name. Punctuation after a name is parsed as part of it, so one
 * mention gives several candidates.
 */
import { toSmallLetters } from '@/utils/text/latinise';
import { piecesOf } from './drawing_cost';
import { isFormula } from './latex';
import { walk } from './node';
import { parseMarkdown } from './parse';

export interface Names {
  /** Names of users and groups. */
  mentions: string[];
  channels: string[];
  emojis: string[];
  hasFormulas: boolean;
}

/** A post's cards may have millions, of which few are drawn. Names further down show as typed. */
const MOST_CHARACTERS = 100_000;

/** All names that the texts may mean, each once. */
export function namesIn(texts: readonly string[]): Names {
  let room = MOST_CHARACTERS;
  const nodes = texts.filter(mayName).flatMap((text) => {
    const beginning = text.slice(0, room);
    room -= beginning.length;
    return namingNodes(beginning);
  });
  const namesOf = (wanted: string, candidates: (name: string) => string[]) => [
    ...new Set(nodes.flatMap(({ kind, name }) => (kind === wanted ? candidates(name) : []))),
  ];
  return {
    mentions: namesOf('at_mention', mentionCandidates),
    channels: namesOf('channel_link', channelCandidates),
    emojis: namesOf('emoji', (name) => [name]),
    hasFormulas: nodes.some(({ kind }) => kind === 'formula'),
  };
}

const mayName = (text: string) => /[@~$]|:\S|latex/.test(text);

function namingNodes(text: string) {
  const found: { kind: string; name: string }[] = [];
  try {
    for (const piece of piecesOf(text)) {
      walk(parseMarkdown(piece), (node) => {
        if (isFormula(node)) found.push({ kind: 'formula', name: '' });
        else if (node.fields.name) found.push({ kind: node.kind, name: node.fields.name });
      });
    }
  } catch {
    // Ignored here: the component that draws the text reports that it can't be parsed.
  }
  return found;
}

/** What a mention may mean, in lower case: the name, then the name without a ".", "_" or "-" at its end. */
export function mentionCandidates(mentionName: string): string[] {
  const name = toSmallLetters(mentionName);
  return /.[._-]$/.test(name) ? [name, name.slice(0, -1)] : [name];
}

const MAX_CHANNEL_NAME = 64;

/** What a channel link may mean, in lower case: the name, then the name without each "_" and "-" at its end, in turn. */
export function channelCandidates(channelName: string): string[] {
  const name = toSmallLetters(channelName);
  const shortest = name.search(/(?<![_-])[_-]*$/) || 1;
  const names = [];
  for (let length = Math.min(name.length, MAX_CHANNEL_NAME); length >= shortest; length--) {
    names.push(name.slice(0, length));
  }
  return names;
}

/** The user or group that a mention means, from a map by name. */
export const findMentioned = <Named>(byName: ReadonlyMap<string, Named>, mentionName: string) =>
  mentionCandidates(mentionName)
    .map((name) => byName.get(name))
    .find(Boolean);
