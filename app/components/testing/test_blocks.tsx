// Helpers for testing code, formulas, tables and images in texts. Such tests mock `@/navigation/navigation` with `spy`.

import { type ComponentType, createElement, type ReactNode } from 'react';
import { View } from 'react-native';
import { afterEach, beforeEach, expect, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { render } from 'vitest-browser-react';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import type { MarkdownProps } from '@/components/markdown/markdown_props';
import { EMPTY_SCOPE, MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { Preferences } from '@/constants';
import type { Theme } from '@/constants/preferences';
import * as navigation from '@/navigation/navigation';
import { openTestServer } from './test_server';

/**
 * Is set before each test, so `asScreen` and `inPost` work only inside a test whose file has
 * called `setUpBlocks`.
 */
let server: Awaited<ReturnType<typeof openTestServer>>;

/** Opens a server for each test. Screens aren't opened, but the calls that ask for them are recorded. */
export function setUpBlocks() {
  beforeEach(async () => {
    server = await openTestServer();
    vi.mocked(navigation.goToScreen).mockResolvedValue();
    vi.mocked(navigation.showOverlay).mockResolvedValue();
    vi.mocked(navigation.setButtons).mockReturnValue();
  });
  // Calls must be cleared between tests, since `openScreen` expects `goToScreen` to have been
  // called exactly once.
  afterEach(async () => {
    await server.close();
    vi.restoreAllMocks();
    vi.clearAllMocks();
  });
}

/**
 * The fixed height gives screens that fill their parent some room to be drawn in.
 */
export const asScreen = (children: ReactNode) => server.frame(<View style={{ height: 800 }}>{children}</View>);

/**
 * Keyed by username, so a text that mentions "ann" can find this user.
 */
const users = new Map([['ann', { id: 'a', username: 'ann', displayName: 'Ann Archer' }]]);
const scope = { ...EMPTY_SCOPE, enableLatex: true, enableInlineLatex: true, users };

interface InPostOptions {
  props?: MarkdownProps;
  theme?: Theme;
}

/**
 * `props` are spread last, so a test can replace the location or the post's id as well as add
 * others.
 */
export const inPost = (value: string, { props, theme = Preferences.THEMES.denim }: InPostOptions = {}) =>
  server.frame(
    <MarkdownScopeContext value={scope}>
      <View style={{ width: 320 }}>
        <MarkdownView value={value} location="Channel" postId="p" {...props} />
      </View>
    </MarkdownScopeContext>,
    theme,
  );

/** Presses a preview twice, and draws the screen that it has opened. Returns the screen's title. */
export async function openScreen(post: Awaited<ReturnType<typeof render>>, Screen: ComponentType<never>) {
  // The last button is taken, as a post may have others before its preview. Two quick presses must
  // still open a single screen, which the next line checks.
  await userEvent.dblClick(post.getByRole('button').last());
  await expect.poll(() => navigation.goToScreen).toHaveBeenCalledOnce();
  const [componentId, title, options] = vi.mocked(navigation.goToScreen).mock.calls[0] ?? [];
  // Builds the screen from the recorded arguments, as the mocked navigation draws nothing.
  // `componentId` follows `passProps` and so wins over one in there.
  const screen = createElement(Screen as ComponentType<{ componentId?: string }>, {
    ...options?.passProps,
    componentId,
  });
  // Replaces the post in the same root, so later queries find the screen and no longer the post.
  await post.rerender(asScreen(screen));
  return title;
}

/**
 * Reads what is on the page at this moment without waiting, and gives an empty array if nothing
 * matches.
 */
export const all = (testId: string) => page.getByTestId(testId).elements();
/**
 * For example, "js" with the lines "a" and "b" gives four lines: the opening fence with "js", "a",
 * "b" and the closing fence.
 */
export const fence = (language: string, ...lines: string[]) => [`\`\`\`${language}`, ...lines, '```'].join('\n');
