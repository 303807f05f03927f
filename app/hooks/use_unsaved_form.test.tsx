import { Navigation } from '@platform/navigation/navigation';
import { type TabBarProps, Tabs } from '@platform/navigation/Tabs';
import { alertQueue } from '@platform/react_native/alert';
import { useState } from 'react';
import { Text, TextInput, View } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { reachServer } from '@/actions/remote/gate';
import { Button } from '@/components/Button';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Preferences, Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { interruptSavingForms } from '@/database/unsaved_text';
import { dismissAllModals, dismissModal, goToScreen, showModal } from '@/navigation/navigation';
import { PaneTitleContext, useInterruptedForms, useUnsavedForm, useValuesLeftBehind } from './use_unsaved_form';

vi.mock('@/actions/remote/gate', { spy: true });

const { show } = openTestPostScreens({
  [Screens.CREATE_OR_EDIT_CHANNEL]: NameForm,
  [Screens.ABOUT]: Start,
  [Screens.SETTINGS]: Pane,
  [Screens.EDIT_PROFILE]: TabbedPane,
});
const field = page.getByRole('textbox');

/** Answers the newest request. */
let answer: (answer: { error?: string; reason?: string; left?: string }) => void;

function NameForm({ componentId, channelId }: { componentId: string; channelId: string }) {
  const leftBehind = useValuesLeftBehind(channelId);
  const [name, setName] = useState(String(leftBehind ?? ''));
  const { discard, save } = useUnsavedForm(componentId, channelId, name || undefined);
  const send = () => save(() => new Promise<Parameters<typeof answer>[0]>((resolve) => (answer = resolve)));
  const close = () => {
    discard();
    void dismissModal({ componentId });
    setName('Found too late');
  };
  return (
    <>
      <TextInput value={name} onChangeText={setName} />
      <Button text="Save" theme={Preferences.THEMES.denim} onPress={() => void send()} />
      <Button text="Close" theme={Preferences.THEMES.denim} onPress={close} />
    </>
  );
}

/** As on a tablet. */
function Pane() {
  return (
    <PaneTitleContext value="Name a boat">
      <NameForm componentId="pane" channelId="boat" />
    </PaneTitleContext>
  );
}

/** As on a tablet's tab, beside another one. */
function TabbedPane() {
  const renderBar = ({ navigation }: TabBarProps) => (
    <View style={{ bottom: 0, position: 'absolute' }}>
      <Button text="Elsewhere" theme={Preferences.THEMES.denim} onPress={() => navigation.navigate('other')} />
    </View>
  );
  const tabs = [
    { name: 'own', render: () => <Pane /> },
    { name: 'other', render: () => <Text>Other tab</Text> },
  ];
  return <Tabs tabs={tabs} renderBar={renderBar} />;
}

function Start() {
  useInterruptedForms();
  return <Text>Started</Text>;
}

const open = (channelId = 'boat') =>
  showModal(Screens.CREATE_OR_EDIT_CHANNEL, 'Name a boat', { passProps: { channelId } });
const isClosed = () => expect.element(field).not.toBeInTheDocument();

beforeEach(async () => {
  vi.mocked(reachServer).mockResolvedValue(true);
  await show();
});

test('what was entered outlives being carried off, not being closed, and shows in no other form', async () => {
  await open();
  await field.fill('Tern');
  await dismissAllModals();
  await open('pier');
  await expect.element(field).toHaveValue('');
  await dismissAllModals();
  await open();
  await expect.element(field).toHaveValue('Tern');
  await button('Close').click();
  await isClosed();
  await open();
  await expect.element(field).toHaveValue('');
});

test('going back from a form within a stack throws its values away', async () => {
  await goToScreen(Screens.CREATE_OR_EDIT_CHANNEL, 'Name a boat', { passProps: { channelId: 'boat' } });
  await field.fill('Tern');
  await button('Back').click();
  await isClosed();
  await open();
  await expect.element(field).toHaveValue('');
});

test('who has closed a form that then fails is told, and can open it as it was', async () => {
  await open();
  await field.fill('Tern');
  await button('Save').click();
  await button('Close').click();
  await isClosed();
  answer({ error: 'no', reason: 'Too long' });
  await expect.element(page.getByRole('alertdialog', { name: 'Name a boat' })).toHaveTextContent('Too long');
  await button('Try Again').click();
  await expect.element(field).toHaveValue('Tern');

  await button('Save').click();
  answer({});
  await dismissAllModals();
  await open();
  await expect.element(field).toHaveValue('');
});

test('after a try that saved a part, one that saves the rest leaves nothing behind', async () => {
  await open();
  await field.fill('Tern, Gull');
  await button('Save').click();
  answer({ error: 'no', left: 'Gull' });
  await button('Save').click();
  await button('Close').click();
  await isClosed();
  answer({});
  await open();
  await expect.element(field).toHaveValue('');
});

test('who has left a form in a pane that then fails is told which one', async () => {
  await showModal(Screens.SETTINGS, '');
  await field.fill('Tern');
  await button('Save').click();
  await dismissAllModals();
  await isClosed();
  answer({ error: 'no', reason: 'Too long' });
  await expect.element(page.getByRole('alertdialog', { name: 'Name a boat' })).toHaveTextContent('Too longOK');
});

test('who is in another tab when a form fails is told there', async () => {
  await showModal(Screens.EDIT_PROFILE, '');
  await field.fill('Tern');
  await button('Save').click();
  await button('Elsewhere').click();
  await expect.element(page.getByText('Other tab')).toBeVisible();
  answer({ error: 'no', reason: 'Too long' });
  await expect.element(page.getByRole('alertdialog', { name: 'Name a boat' })).toHaveTextContent('Too longOK');
});

test.each([undefined, { error: 'no', reason: 'Too long' }])(
  'who had to log in again while a form was being saved is told then',
  async (failure) => {
    await open();
    await field.fill('Tern');
    await button('Save').click();
    if (failure) answer(failure);
    await new Promise((resolve) => setTimeout(resolve));
    await dismissAllModals();
    interruptSavingForms(SERVER);
    await showModal(Screens.ABOUT, '');
    const text = failure?.reason ?? 'We don’t know';
    await expect.element(page.getByRole('alertdialog', { name: 'Name a boat' })).toHaveTextContent(text);
    await button('Try Again').click();
    await expect.element(field).toHaveValue('Tern');
  },
);

test.each([
  ['was being saved', undefined, 'We don’t know'],
  ['showed that saving failed', { error: 'no', reason: 'Too long' }, 'Too long'],
])(
  'who ended the app while a form %s is told at the next start, and can open it as it was',
  async (_, failure, text) => {
    await open();
    await field.fill('Tern');
    await button('Save').click();
    if (failure) answer(failure);
    await new Promise((resolve) => setTimeout(resolve));
    await dismissAllModals();
    await showModal(Screens.ABOUT, '');
    await expect.element(page.getByText('Started')).toBeVisible();
    await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument(); // it may still succeed
    await dismissAllModals();

    vi.spyOn(performance, 'timeOrigin', 'get').mockReturnValue(1); // as in another page
    await showModal(Screens.ABOUT, '');
    await expect.element(page.getByRole('alertdialog', { name: 'Name a boat' })).toHaveTextContent(text);
    await button('Try Again').click();
    await expect.element(field).toHaveValue('Tern');
  },
);

test('who ends the app before they have read that a form failed is told at the next start, until they answer', async () => {
  const alert = page.getByRole('alertdialog', { name: 'Name a boat' });
  const startAgain = async (timeOrigin: number) => {
    alertQueue.reset();
    await dismissAllModals();
    vi.spyOn(performance, 'timeOrigin', 'get').mockReturnValue(timeOrigin);
    await showModal(Screens.ABOUT, '');
    await expect.element(page.getByText('Started')).toBeVisible();
  };
  await open();
  await field.fill('Tern');
  await button('Save').click();
  await button('Close').click();
  await isClosed();
  answer({ error: 'no', reason: 'Too long' });
  await expect.element(alert).toBeVisible();

  await startAgain(1);
  await expect.element(alert).toHaveTextContent('Too long');
  await startAgain(2);
  await button('Cancel').click();
  await startAgain(3);
  await expect.element(alert).not.toBeInTheDocument();
});

test('an answer that comes late leaves what was entered since', async () => {
  await open();
  await field.fill('Tern');
  await button('Save').click();
  await dismissAllModals();
  await open();
  await field.fill('Arctic tern');
  answer({});
  await dismissAllModals();
  await open();
  await expect.element(field).toHaveValue('Arctic tern');
});

test('after a logout nothing is kept or told', async () => {
  await open();
  await field.fill('Tern');
  await button('Save').click();
  await dismissAllModals();
  const signedIn = DatabaseManagerSingleton.serverDatabases[SERVER];
  delete DatabaseManagerSingleton.serverDatabases[SERVER];
  localStorage.clear();
  answer({ error: 'no' });
  await new Promise((resolve) => setTimeout(resolve));
  expect(localStorage).toHaveLength(0);
  expect(Navigation.openIds()).toEqual([Screens.HOME]);
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  if (signedIn) DatabaseManagerSingleton.serverDatabases[SERVER] = signedIn;
});
