import { map, switchMap } from 'rxjs';
import { DeepLink } from '@/constants/deep_link';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import { observeTeam } from '@/database/queries/team';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { copyText } from '@/navigation/copy_text';
import { BaseOption, type InSheet } from './BaseOption';
import { observePostTeamId } from './observe_post_team';

interface Props extends InSheet {
  post: PostModel;
  sourceScreen: string;
  teamName: string;
}

export const CopyPermalinkOption = withObservables(
  ['post'],
  ({ database, post }: { database: Database; post: PostModel }) => ({
    teamName: observePostTeamId(database, post).pipe(
      switchMap((teamId) => observeTeam(database, teamId)),
      map((team) => team?.name ?? DeepLink.Redirect),
    ),
  }),
)(CopyPermalinkOptionView);

function CopyPermalinkOptionView({ bottomSheetId, post, sourceScreen, teamName }: Props) {
  const serverUrl = useServerUrl();
  const link = `${serverUrl}/${teamName}/pl/${post.id}`;
  const copy = () => copyText(link, { barType: SNACK_BAR_TYPE.LINK_COPIED, sheet: bottomSheetId, sourceScreen });
  return (
    <BaseOption
      i18nId={t('get_post_link_modal.title')}
      defaultMessage="Copy Link"
      iconName="link-variant"
      onPress={copy}
    />
  );
}
