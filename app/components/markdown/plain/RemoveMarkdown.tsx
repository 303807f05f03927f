import { type MarkdownScope, MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { observeMarkdownScope } from '@/components/markdown/observe_scope';
import { withObservables } from '@/hooks/with_observables';
import { type RemoveMarkdownProps, RemoveMarkdownView } from './RemoveMarkdownView';

const InScope = ({ scope, ...props }: RemoveMarkdownProps & { scope: MarkdownScope }) => (
  <MarkdownScopeContext value={scope}>
    <RemoveMarkdownView {...props} />
  </MarkdownScopeContext>
);

/** Draws a single text without Markdown, and reads from the database whom and what it mentions. */
export const RemoveMarkdown = withObservables(['value'], ({ database, value }) => ({
  scope: observeMarkdownScope(database, [value]),
}))(InScope);
