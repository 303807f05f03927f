import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { HOSTILE_TEXTS } from '@/utils/markdown/testing/hostile_texts';
import { MarkdownView } from './MarkdownView';
import { EMPTY_SCOPE, MarkdownScopeContext } from './markdown_scope';

vi.mock('@/actions/remote/user_mention', () => ({ fetchUserOrGroupsByMentionsInBatch: vi.fn() }));

const scope = { ...EMPTY_SCOPE, enableLatex: true, enableInlineLatex: true };

async function openPage() {
  const server = await openTestServer();
  onTestFinished(server.close);
  const screen = await render(null);
  return async (value: string) => {
    const text = <MarkdownView key={value} imagesMetadata={{}} mentionKeys={[{ key: 'a' }]} value={value} />;
    await screen.rerender(server.frame(<MarkdownScopeContext value={scope}>{text}</MarkdownScopeContext>));
    return screen.container;
  };
}

test('no text fills the page with elements', { timeout: 180_000 }, async () => {
  const show = await openPage();
  for (const [name, text] of HOSTILE_TEXTS) {
    expect((await show(text)).querySelectorAll('*').length, name).toBeLessThan(5000);
  }
});

test('mentions show no more of endless names than a message holds', async () => {
  const server = await openTestServer();
  onTestFinished(server.close);
  const users = new Map([['ann', { id: 'ann', username: 'ann', displayName: 'Ann '.repeat(50) }]]);
  const text = <MarkdownView imagesMetadata={{}} value={'@ann '.repeat(1200)} />;
  const { container } = await render(
    server.frame(<MarkdownScopeContext value={{ ...scope, users }}>{text}</MarkdownScopeContext>),
  );
  expect(container.textContent.split('@Ann Ann')).toHaveLength(251);
  expect(container.textContent.length).toBeLessThan(25_000);
});

test('a text with too many pieces shows as it was typed; a rich one of full length, or a huge table, doesn’t', async () => {
  const show = await openPage();
  const flood = '*b* '.repeat(4000);
  expect((await show(flood)).textContent).toBe(flood);
  const rich = await show('- Some **bold** words, and [one link](https://b.example) for @ann to read.\n'.repeat(215));
  expect(rich.querySelectorAll('[role=listitem]')).toHaveLength(215);
  expect((await show(`b|c\n-|-\n${'b|c\n'.repeat(4000)}`)).querySelectorAll('[role=row]')).toHaveLength(4);
});
