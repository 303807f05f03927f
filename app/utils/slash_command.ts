import { General } from '@/constants';

/** The status that "/away" and its like set, or "". Takes a message that begins with a slash. */
export function getStatusFromSlashCommand(message: string): string {
  const [command = ''] = message.split(/\s/, 1);
  const status = command.slice(1);
  return General.STATUS_COMMANDS.includes(status) ? status : '';
}

/** As the server wants it. Keyboards make a dash of "--"; the indentation of code is part of it. */
export function normalizeCommand(message: string): string {
  const text = message.replaceAll('\u2014', '--');
  const [typedWord = ''] = text.split(/\s/, 1);
  const word = typedWord.toLowerCase();
  const rest = text.slice(typedWord.length);
  return `${word} ${word === '/code' ? rest.trimEnd() : rest.trim()}`;
}
