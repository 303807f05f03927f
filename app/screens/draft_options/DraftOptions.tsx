import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { DELETE_DRAFT, deleteDraftConfirmation } from '@/actions/local/draft_editing';
import { openDraft } from '@/actions/remote/open_draft';
import { SendDraft } from '@/components/composer/send/SendDraft';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { ITEM_HEIGHT } from '@/components/option/OptionItem';
import { BaseOption } from '@/components/post/options/BaseOption';
import { CopyTextOption } from '@/components/post/options/CopyTextOption';
import { SheetTitle } from '@/components/sheet/SheetTitle';
import { Screens } from '@/constants';
import { DRAFT_OPTIONS_BUTTON } from '@/constants/post_draft';
import type { ChannelModel } from '@/database/models/channel';
import type { DraftModel } from '@/database/models/draft';
import type { Database } from '@/database/objects/database';
import { observeWritingAccess, type WritingAccess } from '@/database/queries/writing_access';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';

const bottomSheetId = Screens.DRAFT_OPTIONS;
const TITLE = { id: t('draft.option.header'), defaultMessage: 'Draft actions' };
/** With the option that is always there. */
const HEIGHT = 198 - 2 * ITEM_HEIGHT + (Platform.OS === 'ios' ? 5 : 20);

interface Props {
  /** Undefined if the user has left it. */
  channel?: ChannelModel;
  draft: DraftModel;
  access: WritingAccess;
}

function DraftOptionsView({ channel, draft, access }: Props) {
  const { channelId, rootId, message, files } = draft;
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // In a channel that isn't open for writing, the server would refuse the post after the draft is deleted.
  const maySend = access === 'open' && Boolean(message.trim() || files?.length);
  const mayCopy = !useIsCopyProtected() && message !== '';
  const afterClosing = (act: () => unknown) => () => dismissBottomSheet(bottomSheetId).then(act);

  const renderContent = () => (
    <>
      <SheetTitle {...TITLE} />
      {channel && (
        <BaseOption
          i18nId={t('draft.options.edit.title')}
          defaultMessage="Edit draft"
          iconName="pencil-outline"
          onPress={afterClosing(() => openDraft(serverUrl, draft))}
        />
      )}
      {maySend && channel && <SendDraft {...{ bottomSheetId, channel, rootId }} value={message} />}
      {mayCopy && <CopyTextOption {...{ bottomSheetId }} postMessage={message} sourceScreen={Screens.GLOBAL_DRAFTS} />}
      <BaseOption
        i18nId={DELETE_DRAFT.id}
        defaultMessage={DELETE_DRAFT.defaultMessage}
        iconName="trash-can-outline"
        onPress={afterClosing(() => deleteDraftConfirmation({ intl, serverUrl, channelId, rootId }))}
      />
    </>
  );
  return (
    <BottomSheet
      componentId={bottomSheetId}
      closeButtonId={DRAFT_OPTIONS_BUTTON}
      renderContent={renderContent}
      snapPoints={[1, HEIGHT + ITEM_HEIGHT * [channel, maySend, mayCopy].filter(Boolean).length]}
      testID="draft_options"
    />
  );
}

export const DraftOptions = withObservables(
  ['draft'],
  ({ database, draft }: { database: Database; draft: DraftModel }) => ({
    access: observeWritingAccess(database, draft.channelId),
  }),
)(DraftOptionsView);
