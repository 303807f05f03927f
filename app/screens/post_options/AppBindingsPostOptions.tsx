import { postEphemeralCallResponseForPost } from '@/actions/remote/apps';
import type { OptionIconSource } from '@/components/option/OptionIcon';
import { OptionItem } from '@/components/option/OptionItem';
import type { InSheet } from '@/components/post/options/BaseOption';
import { GLYPHS } from '@/constants/glyphs';
import type { PostModel } from '@/database/models/post';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useAppBinding } from '@/hooks/use_app_binding';
import { dismissBottomSheet } from '@/navigation/navigation';
import type { AppBinding, AppCallResponse } from '@/types/app';

interface Props extends InSheet {
  bindings: readonly AppBinding[];
  post: PostModel;
  serverUrl: string;
  teamId: string;
}

/** What apps add to a post's menu. The app is called while the sheet closes, and answers by a post for this user alone. */
export function AppBindingsPostOptions({ bottomSheetId, bindings, post, serverUrl, teamId }: Props) {
  const tell = (response: AppCallResponse, message: string) =>
    postEphemeralCallResponseForPost(serverUrl, response, message, post);
  const call = useAppBinding(
    { channel_id: post.channelId, team_id: teamId, post_id: post.id, root_id: post.rootId || post.id },
    { onSuccess: tell, onError: tell },
  );
  const run = usePreventDoubleTap(async (binding: AppBinding) => {
    const [finish] = await Promise.all([call(binding), dismissBottomSheet(bottomSheetId)]);
    await finish();
  });
  return bindings.map((binding) => (
    <OptionItem
      key={binding.location}
      type="default"
      label={binding.label ?? ''}
      icon={iconOf(binding)}
      action={() => run(binding)}
    />
  ));
}

const iconOf = ({ icon }: AppBinding): OptionIconSource | undefined =>
  icon ? (GLYPHS.find((glyph) => glyph === icon) ?? { uri: icon }) : undefined;
