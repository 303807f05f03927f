import { AlertHost } from '@platform/react_native/AlertHost';
import { useState } from 'react';
import { TextInput } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { mayCloseForms } from '@/navigation/unsaved_entries';
import { useUnsavedEntry } from './use_unsaved_entry';

function Form() {
  const [name, setName] = useState('Ann');
  useUnsavedEntry(name);
  return <TextInput aria-label="Name" onChangeText={setName} value={name} />;
}

test('a form is closed unasked only while nothing was entered', async () => {
  const screen = await render(<Form />);
  await render(<AlertHost />);
  expect(await mayCloseForms()).toBe(true);

  await screen.getByLabelText('Name').fill('Anna');
  for (const [answer, mayClose] of [
    ['Cancel', false],
    ['Discard', true],
  ] as const) {
    const asked = mayCloseForms();
    await screen.getByRole('button', { name: answer }).click();
    expect(await asked).toBe(mayClose);
  }
  await screen.getByLabelText('Name').fill('Ann');
  expect(await mayCloseForms()).toBe(true);
});
