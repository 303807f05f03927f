import { alertQueue } from '@platform/react_native/alert';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { Preferences } from '@/constants';
import * as navigation from '@/navigation/navigation';
import { IntegrationSelector } from '@/screens/integration_selector/IntegrationSelector';
import { ComponentLibrary } from './ComponentLibrary';

vi.mock('@/navigation/navigation', { spy: true });

let server: Awaited<ReturnType<typeof openTestServer>>;

/** Opens the selector of a field, and picks an option there. */
async function pick(field: string, option: string) {
  vi.mocked(navigation.goToScreen).mockImplementation(async (_name, _title, options) => {
    const { handleSelect = () => {}, ...given } = (options?.passProps ?? {}) as Partial<
      Parameters<typeof IntegrationSelector>[0]
    >;
    const opened = await render(
      server.frame(<IntegrationSelector {...given} componentId="selector" handleSelect={handleSelect} />),
    );
    await userEvent.click(opened.getByRole('button', { name: option, exact: true }));
    await opened.unmount();
  });
  await userEvent.click(document.querySelector(`[data-testid="${field}"]`) ?? document.body);
  await vi.mocked(navigation.goToScreen).mock.results.at(-1)?.value;
}

beforeEach(async () => {
  vi.mocked(navigation.popTopScreen).mockResolvedValue();
  server = await openTestServer();
});
afterEach(async () => {
  alertQueue.reset();
  await server.close();
  vi.clearAllMocks();
});

test('a component is drawn in every look that is asked for, in a theme of its own', async () => {
  const { sidebarBg, buttonBg } = Preferences.THEMES.onyx;
  const screen = await render(server.frame(<ComponentLibrary componentId="ComponentLibrary" />));
  const buttons = screen.getByRole('button', { name: 'Send', exact: true });
  await screen.getByRole('textbox', { name: 'text' }).fill('Send');
  expect(buttons.all()).toHaveLength(1);

  await pick('emphasis.input', 'ALL');
  await pick('size.input', 'ALL');
  await expect.poll(() => buttons.all()).toHaveLength(16);
  const captions = screen.getByText(/^PROPS/).all();
  expect([captions[0], captions[1], captions[4]].map((caption) => caption?.element().textContent)).toEqual([
    'PROPS: emphasis: primary, size: xs, ',
    'PROPS: emphasis: secondary, size: xs, ',
    'PROPS: emphasis: primary, size: s, ',
  ]);

  await pick('selectedTheme', 'onyx');
  await pick('selectedBackground', 'Sidebar background');
  await expect.element(screen.getByTestId('component_library.preview')).toHaveStyle(`background-color: ${sidebarBg}`);
  await expect.element(buttons.first()).toHaveStyle(`background-color: ${buttonBg}`);
  await userEvent.click(buttons.first());
  expect(alertQueue.first()?.title).toBe('Button pressed!');

  await pick('selectedComponent', 'RadioItem');
  await expect.element(buttons).not.toBeInTheDocument();
});
