import type { MessageCatalogue } from '@/i18n/catalogues';

/**
 * How to fetch each catalogue beside this file, by its path. To add a language, put `<locale>.json` here: it becomes a
 * chunk of its own. English is always there.
 */
export const chunks = import.meta.glob<MessageCatalogue>(['./*.json', '!./en.json'], { import: 'default' });
