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

/** A formatted text that stands alone, and reads from the store what it names. Rows of a list take `MarkdownView`. */
export const Markdown = withObservables(
  ['value'],
  ({ database, value = '' }: { database: Database; value?: string }) => ({
    scope: observeMarkdownScope(database, [value]),
  }),
)(InScope);
