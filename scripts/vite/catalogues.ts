import { readdirSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';

const FOLDER = 'app/i18n/catalogue';

interface Catalogue {
  /** The language's tag, such as "pt-BR". */
  tag: string;
  texts: Record<string, string | undefined>;
}

/** The texts of all languages that the app speaks. */
export const readCatalogues = (): Catalogue[] =>
  readdirSync(FOLDER)
    .filter((file) => file.endsWith('.json'))
    .map((file) => ({
      tag: basename(file, '.json'),
      texts: JSON.parse(readFileSync(`${FOLDER}/${file}`, 'utf8')),
    }));
