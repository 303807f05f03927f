import { useIntl } from 'react-intl';
import { BaseOption, type InSheet } from '@/components/post/options/BaseOption';
import type { ChannelModel } from '@/database/models/channel';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { sendMessageWithAlert } from './confirmations';
import { sendDraft } from './send_draft';

interface Props extends InSheet {
  channel: Pick<ChannelModel, 'id' | 'displayName'>;
  rootId: string;
  /** The draft's text. */
  value: string;
}

/** The option that sends a draft without opening its channel. It continues after its sheet has closed. */
export function SendDraft({ bottomSheetId, channel, rootId, value }: Props) {
  const serverUrl = useServerUrl();
  const database = useDatabase();
  const intl = useIntl();

  async function send() {
    await dismissBottomSheet(bottomSheetId);
    const confirm = () => sendMessageWithAlert(intl, channel.displayName);
    const place = { serverUrl, channelId: channel.id, rootId };
    await sendDraft({ ...place, database, intl, value, confirm, isOutOfSight: true });
  }

  return (
    <BaseOption
      i18nId={t('draft.options.send.title')}
      defaultMessage="Send draft"
      iconName="send"
      onPress={send}
      testID="send_draft_button"
    />
  );
}
