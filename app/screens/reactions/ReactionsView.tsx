import { useState } from 'react';
import type { PostReaction } from '@/components/post/post_row';
import { useReactionGroups } from '@/components/post/reaction/use_reaction_groups';
import { Screens } from '@/constants';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { EmojiAliases } from './EmojiAliases';
import { EmojiBar } from './EmojiBar';
import { ReactorsList } from './ReactorsList';

interface Props {
  /** The emoji that is selected at first, by its first alias. */
  initialEmoji: string;
  /** The screen whose list shows the post. */
  location: string;
  /** Undefined once the post is gone. The sheet is then empty. */
  channelId?: string;
  /** Oldest first. */
  reactions: readonly PostReaction[];
}

export function ReactionsView({ initialEmoji, location, channelId, reactions }: Props) {
  const groups = useReactionGroups(reactions);
  const [wanted, select] = useState(() => groups.findIndex(({ emojiName }) => emojiName === initialEmoji));
  const index = Math.max(0, Math.min(wanted, groups.length - 1));
  const selected = groups[index];
  return (
    <BottomSheet
      closeButtonId="close-post-reactions"
      componentId={Screens.REACTIONS}
      renderContent={() =>
        channelId &&
        selected && (
          <>
            <EmojiBar groups={groups} selectedIndex={index} onSelect={select} />
            <EmojiAliases emojiName={selected.emojiName} />
            <ReactorsList
              key={selected.emojiName}
              channelId={channelId}
              location={location}
              userIds={selected.userIds}
            />
          </>
        )
      }
      testID="reactions"
    />
  );
}
