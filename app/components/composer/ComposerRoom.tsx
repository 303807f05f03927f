import { View } from 'react-native';
import { observeWritingAccess, type WritingAccess } from '@/database/queries/writing_access';
import { withObservables } from '@/hooks/with_observables';
import { EmptyFrame } from './DraftInput';
import { Notice } from './notice/Notice';
import { Typing } from './Typing';
import { useBottomInset } from './use_bottom_inset';

interface Props {
  channelId: string;
  rootId: string;
  isChannelScreen?: boolean;
  /** Until it is known, the space for an open composer is reserved. */
  access?: WritingAccess;
}

function ComposerRoomView({ channelId, rootId, isChannelScreen = false, access = 'open' }: Props) {
  const bottomInset = useBottomInset(isChannelScreen);
  if (access !== 'open') return <Notice {...{ access, bottomInset }} />;
  return (
    <View style={{ marginBottom: bottomInset }}>
      <Typing {...{ channelId, rootId }} />
      <EmptyFrame />
    </View>
  );
}

/** Reserves the composer's space while its draft is read. Otherwise the posts, which appear sooner, would jump. */
export const ComposerRoom = withObservables(['channelId'], ({ database, channelId }) => ({
  access: observeWritingAccess(database, channelId),
}))(ComposerRoomView, ComposerRoomView);
