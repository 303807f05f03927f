import { General } from '@/constants';

/** The status that "/away" and its like set, or "". Takes a message that begins with a slash. */
export function getStatusFromSlashCommand(message: string): string {
  const [command = ''] = message.split(' ');
  const status = command.slice(1);
  return General.STATUS_COMMANDS.includes(status) ? status : '';
}
