import { createContext, use } from 'react';

/**
 * All that some texts need of the store, as plain values: nothing inside a text subscribes to anything. The maps hold
 * what these texts name and the store has, and nothing else.
 */
export interface MarkdownScope {
  currentUserId: string;
  currentTeam?: { id: string; name: string };
  teammateNameDisplay: string;
  enableLatex: boolean;
  enableInlineLatex: boolean;
  /** 0 for no limit. */
  maxNodes: number;
  enableCustomEmoji: boolean;
  siteUrl?: string;
  /** The texts of links are shown as a URL parser writes them. */
  normalizeLinks: boolean;
  /** By username, in lower case. */
  users: ReadonlyMap<string, NamedUser>;
  /** By name, in lower case. */
  groups: ReadonlyMap<string, { id: string; name: string; hasCurrentUser: boolean }>;
  /** Of the current team, by name. */
  channels: ReadonlyMap<string, { id: string; name: string; displayName: string }>;
  /** The ids of the server's own emoji, by name. */
  customEmojis: ReadonlyMap<string, string>;
}

export interface NamedUser {
  id: string;
  username: string;
  /** As the setting for teammates' names has it. */
  displayName: string;
}

export const EMPTY_SCOPE: MarkdownScope = {
  currentUserId: '',
  teammateNameDisplay: '',
  enableLatex: false,
  enableInlineLatex: false,
  maxNodes: 0,
  enableCustomEmoji: false,
  normalizeLinks: false,
  users: new Map(),
  groups: new Map(),
  channels: new Map(),
  customEmojis: new Map(),
};

/** A post provides one for all its texts, and `Markdown` for a text that stands alone. */
export const MarkdownScopeContext = createContext(EMPTY_SCOPE);

export const useMarkdownScope = () => use(MarkdownScopeContext);
