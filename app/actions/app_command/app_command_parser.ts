import type { IntlShape } from 'react-intl';
import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import type { ApiChannel } from '@/types/channel';
import type { ApiCommandSuggestion } from '@/types/integration';
import type { ApiUser } from '@/types/user';

/** One that stands for a user or a channel brings its record. */
export type AppCommandSuggestion = ApiCommandSuggestion &
  (
    | { type?: undefined }
    | { type: 'user'; item?: UserModel | ApiUser }
    | { type: 'channel'; item?: ChannelModel | ApiChannel }
  );

/** Reads the commands that a server's apps offer in a channel or thread. It knows of none yet. */
export class AppCommandParser {
  constructor(
    readonly serverUrl: string,
    readonly intl: IntlShape,
    readonly channelId: string,
    readonly teamId: string,
    readonly rootId?: string,
  ) {}

  isAppCommand(_text: string): boolean {
    return false;
  }

  /** The commands whose word begins like the text. */
  getSuggestionsBase(_text: string): ApiCommandSuggestion[] {
    return [];
  }

  /** What may come next in a command. Never fails: a problem is one of the suggestions. */
  async getSuggestions(_text: string): Promise<AppCommandSuggestion[]> {
    return [];
  }
}
