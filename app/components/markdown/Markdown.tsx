import type { Database } from '@/database/objects/database';
import { withObservables } from '@/hooks/with_observables';
import { MarkdownView } from './MarkdownView';
import type { MarkdownProps } from './markdown_props';
import { type MarkdownScope, MarkdownScopeContext } from './markdown_scope';
import { observeMarkdownScope } from './observe_scope';

const InScope = ({ scope, ...props }: MarkdownProps & { scope: MarkdownScope }) => (
  <MarkdownScopeContext value={scope}>
    <MarkdownView {...props} />
  </MarkdownScopeContext>
);

/** Draws a text with Markdown, and reads what it mentions from the database. In a list's rows, use `MarkdownView`. */
export const Markdown = withObservables(
  ['value'],
  ({ database, value = '' }: { database: Database; value?: string }) => ({
    scope: observeMarkdownScope(database, [value]),
  }),
)(InScope);
