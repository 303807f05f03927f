/*
 * Draws the row of action boxes that ends an introduction. It checks no permissions itself: the
 * caller decides, through the flags, what the user is offered.
 */
import { StyleSheet, View } from 'react-native';
import { AddMembersBox } from '@/components/channel/actions/AddMembersBox';
import { FavoriteBox } from '@/components/channel/actions/FavoriteBox';
import { InfoBox } from '@/components/channel/actions/InfoBox';
import { SetHeaderBox } from '@/components/channel/actions/SetHeaderBox';
import { textSized } from '@/theme/typography';

/**
 * A flag that is left out hides its box. The info box has no flag and is drawn in any case.
 */
interface Props {
  channelId: string;
  canAddMembers?: boolean;
  header?: boolean;
  favorite?: boolean;
}

export function IntroOptions({ channelId, canAddMembers, header, favorite }: Props) {
  // Spread into each box, so that all act on the same channel and look alike.
  const box = { channelId, containerStyle: styles.box };
  return (
    <View style={styles.row}>
      {canAddMembers && <AddMembersBox {...box} />}
      {header && <SetHeaderBox {...box} />}
      {favorite && <FavoriteBox {...box} />}
      <InfoBox {...box} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { alignSelf: 'stretch', flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginBottom: 8, marginTop: 28 },
  box: { height: textSized(70), paddingHorizontal: 8, paddingTop: 10 },
});
