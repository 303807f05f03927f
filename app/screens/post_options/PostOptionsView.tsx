/*
 * Draws the sheet of actions for a post from its observed menu. The rows are worked out before
 * anything is drawn, because their number decides both whether the sheet stays and how high it
 * opens. The reaction bar, the rows and the apps' entries then share one scroll view, and the
 * options receive the sheet's id along with their data.
 */
import { useEffect } from 'react';
import { ScrollView } from 'react-native';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { ITEM_HEIGHT } from '@/components/option/OptionItem';
import { CopyPermalinkOption } from '@/components/post/options/CopyPermalinkOption';
import { CopyTextOption } from '@/components/post/options/CopyTextOption';
import { FollowThreadOption } from '@/components/post/options/FollowThreadOption';
import { ReplyOption } from '@/components/post/options/ReplyOption';
import { SaveOption } from '@/components/post/options/SaveOption';
import { Screens } from '@/constants';
import { dismissModal } from '@/navigation/navigation';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import type { AppBinding } from '@/types/app';
import { bottomSheetSnapPoint } from '@/utils/device';
import { isSystemMessage } from '@/utils/post/post';
import { AppBindingsPostOptions } from './AppBindingsPostOptions';
import { DeletePostOption } from './DeletePostOption';
import { EditOption } from './EditOption';
import { MarkAsUnreadOption } from './MarkAsUnreadOption';
import type { ListedPost, PostMenu } from './observe_post_menu';
import { PinChannelOption } from './PinChannelOption';
import { REACTION_PICKER_HEIGHT, REACTION_PICKER_MARGIN, ReactionBar } from './ReactionBar';

interface Props {
  post: ListedPost;
  sourceScreen: string;
  /** Undefined while there is no post. The sheet closes without a menu, or if the menu has no entries. */
  menu?: PostMenu;
  recentReactions: readonly string[];
  bindings: readonly AppBinding[];
}

const inSheet = { bottomSheetId: Screens.POST_OPTIONS };

export function PostOptionsView(props: Props) {
  const { menu, recentReactions, bindings, sourceScreen } = props;
  const isProtected = useIsCopyProtected();
  const rows = menu ? getRows(menu, props, { isProtected }) : [];
  const isEmpty = rows.length === 0;
  // Closing is a side effect, so it waits until rendering is done. It depends on `isEmpty` alone:
  // new data that leaves some rows doesn't run it again, while a post that is deleted under an
  // open sheet does.
  useEffect(() => {
    if (isEmpty) void dismissModal({ componentId: Screens.POST_OPTIONS });
  }, [isEmpty]);
  // This return has to stay below the hooks, which React must meet in the same order on each
  // render.
  if (!menu || isEmpty) return null;

  const { post, rights, teamId } = menu;
  // Apps' entries are not counted in `isEmpty`, so they can't keep a sheet open that has no rows
  // of its own. When present they add the snap point at 80%, to which the user can pull the sheet
  // to see more of them.
  const hasApps = bindings.length > 0 && !isSystemMessage(post);
  // The bar isn't one of the rows, so its 48 + 16 = 64 points are added separately, and only when
  // it is drawn.
  const barHeight = rights.canAddReaction ? REACTION_PICKER_HEIGHT + REACTION_PICKER_MARGIN : 0;
  // Half a row of the apps' entries is visible, to show that there are more.
  const height = bottomSheetSnapPoint(rows.length + (hasApps ? 0.5 : 0), ITEM_HEIGHT) + barHeight;
  return (
    <BottomSheet
      closeButtonId="close-post-options"
      componentId={Screens.POST_OPTIONS}
      renderContent={() => (
        <ScrollView bounces={false}>
          {rights.canAddReaction && <ReactionBar {...inSheet} postId={post.id} recentReactions={recentReactions} />}
          {rows}
          {hasApps && <AppBindingsPostOptions {...inSheet} {...{ bindings, post, sourceScreen, teamId }} />}
        </ScrollView>
      )}
      snapPoints={[1, height, ...(hasApps ? ['80%'] : [])]}
      testID="post_options"
    />
  );
}

/**
 * Two posts are at work here. `post` is the stored one from the menu, which most rows act on,
 * while `listed` is the entry as the list shows it; only deletion gets that, so for a combined
 * post it receives the combined entry. Options that are ruled out leave a falsy value, and the
 * filter at the end removes these so that the length counts real rows.
 */
function getRows(menu: PostMenu, { post: listed, sourceScreen }: Props, { isProtected }: { isProtected: boolean }) {
  const { post, rights, isSaved, isCRTEnabled, thread, teamId } = menu;
  const isSystem = isSystemMessage(post);
  // Copy protection takes away the permalink as well as the text.
  const canCopy = !isSystem && !isProtected;
  const byId = { ...inSheet, postId: post.id };
  const whole = { ...inSheet, post };
  return [
    rights.canReply && <ReplyOption key="reply" {...whole} />,
    isCRTEnabled && thread && sourceScreen === Screens.CHANNEL && (
      <FollowThreadOption key="follow" {...inSheet} thread={thread} />
    ),
    rights.canMarkAsUnread && (
      <MarkAsUnreadOption
        key="unread"
        {...whole}
        isCRTEnabled={isCRTEnabled}
        sourceScreen={sourceScreen}
        teamId={teamId}
      />
    ),
    canCopy && <CopyPermalinkOption key="link" {...whole} sourceScreen={sourceScreen} />,
    !isSystem && <SaveOption key="save" {...byId} isSaved={isSaved} />,
    canCopy && post.message && (
      <CopyTextOption
        key="text"
        {...inSheet}
        postMessage={post.messageSource || post.message}
        sourceScreen={sourceScreen}
      />
    ),
    rights.canPin && <PinChannelOption key="pin" {...byId} isPostPinned={post.isPinned} />,
    rights.canEdit && <EditOption key="edit" {...whole} canDelete={rights.canDelete} />,
    rights.canDelete && <DeletePostOption key="delete" {...inSheet} post={listed} />,
  ].filter(Boolean);
}
