/** A way through the app's screens, in whatever language it speaks. */
import type { Locator, Page } from 'playwright';

/** A text by its id, an element by its test id, or words that no catalogue has. "hold" makes it a long press. */
type Step = ({ text: string } | { id: string } | { words: string }) & { hold?: boolean };

const tab = (name: string) => ({ id: `tab_bar.${name}.tab` });
const PLUS = { id: 'channel_list_header.plus.button' };
const BOATS = { words: 'Boats' };
const ACTIONS = [BOATS, { text: 'channel_header.actions' }];
const INFO = [BOATS, { id: 'navigation.header.title' }];
const SETTINGS = [tab('account'), { text: 'account.settings' }];
const NOTIFICATIONS = [...SETTINGS, { text: 'general_settings.notifications' }];
const DISPLAY = [...SETTINGS, { text: 'general_settings.display' }];

/** The steps to each screen, from the list of channels. */
export const STOPS: Record<string, Step[]> = {
  channels: [],
  plus_menu: [PLUS],
  browse: [PLUS, { text: 'plus_menu.browse_channels.title' }],
  new_channel: [PLUS, { text: 'plus_menu.create_new_channel.title' }],
  invite: [PLUS, { text: 'plus_menu.invite_people_to_team.title' }],
  find: [{ id: 'channel_list.search_field.find_channels.button' }],
  threads: [{ text: 'threads' }],
  intro: [{ words: 'Board' }],
  channel: [BOATS],
  post_menu: [BOATS, { words: 'Happy to hear it', hold: true }],
  profile: [BOATS, { words: 'cleo' }],
  quick_actions: ACTIONS,
  channel_info: INFO,
  channel_notifications: [...INFO, { text: 'channel_info.mobile_notifications' }],
  members: [...INFO, { text: 'channel_info.members' }],
  search: [tab('search')],
  saved: [tab('saved_messages')],
  account: [tab('account')],
  status: [tab('account'), { id: 'account.custom_status.option' }, { text: 'custom_status.suggestions.out_sick' }],
  edit_profile: [tab('account'), { text: 'account.your_profile' }],
  settings: SETTINGS,
  notifications: NOTIFICATIONS,
  mentions: [...NOTIFICATIONS, { text: 'notification_settings.mentions' }],
  push: [...NOTIFICATIONS, { text: 'notification_settings.mobile' }],
  display: DISPLAY,
  log_out: [tab('account'), { id: 'account.logout.option' }],
  call_bar: [...INFO, { text: 'mobile.calls_start_call' }],
  call: [BOATS, { text: 'mobile.calls_noone_talking' }],
};

/** Time for a screen to come to rest, in ms. */
const MOVE = 500;

/** `texts` is the catalogue on screen, with the English one behind it. */
export async function goTo(page: Page, steps: Step[], texts: Record<string, string>) {
  await goHome(page);
  for (const step of steps) {
    const target = find(page, step, texts).and(page.locator(':not([inert] *)')).filter({ visible: true }).first();
    await (step.hold ? target.click({ delay: 700 }) : target.tap());
    await page.waitForTimeout(MOVE);
  }
  await page.waitForTimeout(MOVE); // a sheet closes before its screen opens
  const isAtRest = () => document.getAnimations().every(({ playState }) => playState !== 'running');
  await page.waitForFunction(isAtRest, undefined, { timeout: 3000 }).catch(() => {}); // a spinner may stay
}

function find(page: Page, step: Step, texts: Record<string, string>): Locator {
  if ('id' in step) return page.getByTestId(step.id);
  if ('words' in step) return page.getByText(step.words, { exact: !step.hold });
  const text = texts[step.text] ?? step.text;
  return page.getByText(text, { exact: true }).or(page.getByLabel(text, { exact: true }));
}

const COVERED = 'dialog[open], [inert] [data-testid="tab_bar.home.tab"]';

async function goHome(page: Page) {
  for (let left = 6; left && (await page.locator(COVERED).count()); left--) {
    await page.keyboard.press('Escape');
    await page.waitForTimeout(MOVE);
  }
  await page.getByTestId('tab_bar.home.tab').tap();
}
