/*
 * Collects the message ids and default texts written in the sources under `app` and keeps those
 * that `en.json` lacks in `own_texts.json`, from which the catalogue check takes them. It searches
 * the sources as plain text, so an id put together at run time goes unnoticed. The paths are
 * relative: the test has to run in the folder that holds `app`.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { runInNewContext } from 'node:vm';
import { ENGLISH_TEXTS } from '@platform/text/texts';
import { expect, test } from 'vitest';
import english from './catalogue/en.json';

const LITERAL = String.raw`'(?:[^'\\]|\\.)*'|"(?:[^"\\]|\\.)*"`;
/** Finds an id with its `defaultMessage`, in an object or in JSX, or an id alone in a call of `t`. */
const USE = new RegExp(
  String.raw`\b(?:id|i18nId)[:=][ {]?(?:t\()?['"]([^'"]+)['"][),}]*\s*defaultMessage[:=]\{?\s*(${LITERAL})|\bt\('([^']+)'\)`,
  'g',
);

const sources = () =>
  readdirSync('app', { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file) && !/\.test\.|testing/.test(file))
    .map((file) => readFileSync(`app/${file}`, 'utf8'));

test('translators know every text that the English catalogue lacks (renew their list with `--update`)', async () => {
  const catalogue: Record<string, string> = english;
  // Evaluating the literal resolves its quotes and escapes. An id from `t` has no literal and
  // takes the catalogue's text; if there is none, the check below fails.
  const uses = sources()
    .flatMap((source) => [...source.matchAll(USE)])
    .map(([, id, literal = '', loneId = '']): [string, string | undefined] =>
      id ? [id, runInNewContext(literal)] : [loneId, catalogue[loneId]],
    );
  const lacking = uses.filter(([id]) => !Object.hasOwn(catalogue, id));
  // Sorting keeps the snapshot the same whatever order the files are read in.
  const own = Object.fromEntries([...lacking, ...Object.entries(ENGLISH_TEXTS)].sort(([a], [b]) => (a < b ? -1 : 1)));

  const texts = { ...own, ...catalogue };
  expect(uses.filter(([id, text]) => !text || text !== texts[id])).toEqual([]); // an id has the same text everywhere
  await expect(`${JSON.stringify(own, null, 2)}\n`).toMatchFileSnapshot('./own_texts.json');
});
