import { type MarkdownScope, MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { observeMarkdownScope } from '@/components/markdown/observe_scope';
import { withObservables } from '@/hooks/with_observables';
import { type RemoveMarkdownProps, RemoveMarkdownView } from './RemoveMarkdownView';

const InScope = ({ scope, ...props }: RemoveMarkdownProps & { scope: MarkdownScope }) => (
  <MarkdownScopeContext value={scope}>
    <RemoveMarkdownView {...props} />
  </MarkdownScopeContext>
);

/** For a text that stands alone: it reads from the store what it names. */
export const RemoveMarkdown = withObservables(['value'], ({ database, value }) => ({
  scope: observeMarkdownScope(database, [value]),
}))(InScope);
