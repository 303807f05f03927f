/*
 * Disturbs the loading of the app's files during a first visit, then checks that the app still
 * gets stored completely enough to start without its host. The result is "" on success, or else
 * the diary of harms with the error at its end.
 */
import { seededRandom } from '@server/seed/random';
import { ALL_HARMS } from './bad_line';
import { startServer } from './finger/stage';
import { HostedApp } from './hosted_app';

const HARMS = 12;

/** Harms the line at random during a first visit. Gives what is wrong although the line is well again, or "". */
export async function disturbFirstVisit(seed: number): Promise<string> {
  // The same seed gives the same harms, letters and pauses, so a failed run can be tried again.
  const random = seededRandom(seed);
  const chat = await startServer();
  const app = await HostedApp.start([chat.url]);
  const diary = [`Seed ${seed}`];
  const { page } = app;
  const showsHome = () => page.getByText('Town Square').first().waitFor({ timeout: 120_000 });
  try {
    await app.signIn(chat.url, 'ann');
    await showsHome();
    await page.goto(`${app.origin}/managed`); // a page without code, which would ask for files
    await app.forgetFiles();
    await page.goto(app.origin);
    for (let count = 0; count < HARMS; count++) {
      const harm = ALL_HARMS[Math.floor(random() * ALL_HARMS.length)] ?? 'silence';
      const initial = 'abcdefghijklmnopqrstuvwxyz'[Math.floor(random() * 26)];
      diary.push(`${harm} for files in "${initial}"`);
      // The last argument is 1, 2 or 3, as `random() * 3` is rounded down.
      app.line.harm(new RegExp(`^/assets/${initial}`, 'i'), harm, 1 + Math.floor(random() * 3));
      await page.waitForTimeout(random() * 1000);
    }
    app.line.mend();
    diary.push('The line is well again');
    await app.storesFiles();
    diary.push('All is stored');
    // With the host gone, the reload can't fetch the app from it and must do with what was stored.
    // The chat server still runs.
    await app.stopHost();
    await page.reload();
    await showsHome();
    return '';
  } catch (error) {
    return [...diary, error].join('\n');
  } finally {
    await app.close();
    chat.close();
  }
}
