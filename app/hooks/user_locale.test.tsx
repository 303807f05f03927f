import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { Navigation } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import { platformText } from '@platform/text/texts';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LocaleProvider } from './user_locale';

vi.mock('@/i18n/catalogue/chunks', () => ({
  chunks: { './de.json': async () => ({ 'platform.back': 'Zurück', 'settings.display': 'Anzeige' }) },
}));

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

test('an open screen’s title follows the language, unless the app has no text for it', async () => {
  registerComponent('A', () => Screen);
  await render(<NavigationRoot />);
  for (const [title, inGerman] of [
    ['Display', 'Anzeige'],
    ['Ann’s boat', 'Ann’s boat'],
  ]) {
    await Navigation.setRoot({ name: 'A', props: { locale: 'en' }, options: { topBar: { title: { text: title } } } });
    await expect.element(page.getByText('en', { exact: true })).toBeVisible();
    Navigation.updateProps('A', { locale: 'de' });
    await expect.poll(() => document.documentElement.lang).toBe('de');
    await expect.element(page.getByRole('heading', { name: inGerman })).toBeVisible();
  }
});
