import { Platform } from '@platform/react_native/platform';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LocaleProvider } from '@/hooks/user_locale';
import { DateTimeSelector } from './DateTimeSelector';

test('on an iPhone the wheels may pass a time that is over, but not end there', async () => {
  Platform.OS = 'ios';
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-01T10:00:00Z') });
  onTestFinished(() => {
    Platform.OS = 'android';
    vi.useRealTimers();
  });
  const handleChange = vi.fn();
  const screen = await render(
    <LocaleProvider locale="en">
      <DateTimeSelector timezone="UTC" handleChange={handleChange} />
    </LocaleProvider>,
  );
  await screen.getByText('Select Time').click();
  const field = screen.getByTestId('clear_after.date_time_picker');
  for (const stop of ['01:00', '13:00', '13:30', '01:30']) await userEvent.fill(field, stop);
  await expect.element(field).toHaveValue('01:30');
  field.element().blur();
  await expect.element(field).not.toBeInTheDocument();
  expect(handleChange).toHaveBeenLastCalledWith(new Date('2027-01-01T13:30:00Z'));

  await screen.getByText('Select Time').click();
  await userEvent.fill(field, '10:00'); // the time that was suggested
  expect(handleChange).toHaveBeenLastCalledWith(new Date('2027-01-01T10:00:00Z'));
});
