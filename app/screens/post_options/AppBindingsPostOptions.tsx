import { readOptionIcon } from '@/components/option/OptionIcon';
import { OptionItem } from '@/components/option/OptionItem';
import { usePostBinding } from '@/components/post/binding/use_post_binding';
import type { InSheet } from '@/components/post/options/BaseOption';
import type { PostModel } from '@/database/models/post';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { dismissBottomSheet } from '@/navigation/navigation';
import type { AppBinding } from '@/types/app';

interface Props extends InSheet {
  bindings: readonly AppBinding[];
  post: PostModel;
  sourceScreen: string;
  teamId: string;
}

/** The entries that apps add to the menu. A press calls the app. */
export function AppBindingsPostOptions({ bottomSheetId, bindings, post, sourceScreen, teamId }: Props) {
  const call = usePostBinding({ post, teamId, location: sourceScreen });
  const run = usePreventDoubleTap(async (binding: AppBinding) => {
    const [finish] = await Promise.all([call(binding), dismissBottomSheet(bottomSheetId)]);
    await finish();
  });
  return bindings.map((binding) => (
    <OptionItem
      key={binding.location}
      type="default"
      label={binding.label ?? ''}
      icon={readOptionIcon(binding.icon)}
      action={() => run(binding)}
    />
  ));
}
