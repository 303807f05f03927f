import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { Navigation } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import { platformText } from '@platform/text/texts';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { LocaleProvider } from './user_locale';

vi.mock('@/i18n/catalogue/chunks', () => ({ chunks: { './de.json': async () => ({ 'platform.back': 'Zurück' }) } }));

const Screen = ({ locale }: { locale: string }) => <LocaleProvider locale={locale}>{locale}</LocaleProvider>;

afterEach(() => Navigation.reset());

test('the page and the platform speak the catalogue of the screen on top', async () => {
  const spoken = () => [document.documentElement.lang, platformText('platform.back')];
  registerComponent('A', () => Screen);
  registerComponent('B', () => Screen);
  await render(<NavigationRoot />);

  await Navigation.setRoot({ name: 'A', props: { locale: 'de-AT' } });
  await expect.poll(spoken).toEqual(['de', 'Zurück']);
  await Navigation.showModal({ name: 'B', props: { locale: 'fi' } });
  await expect.poll(spoken).toEqual(['en', 'Back']);
  await Navigation.dismissModal({ id: 'B' });
  await expect.poll(spoken).toEqual(['de', 'Zurück']);
});
