import { createContext, use } from 'react';

/**
 * The values from the database that some texts need, so that nothing inside a text has to subscribe to it. The maps
 * only contain what these texts mention.
 */
export interface MarkdownScope {
  currentUserId: string;
  currentTeam?: { id: string; name: string };
  teammateNameDisplay: string;
  enableLatex: boolean;
  enableInlineLatex: boolean;
  /** The most nodes that a text may have, or 0 if there is no limit. */
  maxNodes: number;
  enableCustomEmoji: boolean;
  siteUrl?: string;
  /** Whether to show the texts of links in the form that the URL parser gives them. */
  normalizeLinks: boolean;
  /** The keys are usernames in lower case. */
  users: ReadonlyMap<string, NamedUser>;
  /** The keys are names in lower case. */
  groups: ReadonlyMap<string, { id: string; name: string; hasCurrentUser: boolean }>;
  /** The channels of the current team. The keys are their names. */
  channels: ReadonlyMap<string, { id: string; name: string; displayName: string }>;
  /** The ids of custom emoji. The keys are their names. */
  customEmojis: ReadonlyMap<string, string>;
}

export interface NamedUser {
  id: string;
  username: string;
  /** The name in the form that the user has chosen in the settings. */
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

/** `PostView` provides it for all texts of a post, and `Markdown` for a single text. */
export const MarkdownScopeContext = createContext(EMPTY_SCOPE);

export const useMarkdownScope = () => use(MarkdownScopeContext);
