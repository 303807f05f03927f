/*
 * Draws a hashtag as a link whose press leaves the present screen and asks for the search tab
 * through a device event.
 */
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { Navigation, Screens } from '@/constants';
import { dismissAllModalsAndPopToRoot } from '@/navigation/navigation';
import { DeviceEvents } from '@/utils/device_events';
import { SignedName } from './SignedName';

/** A press searches for the hashtag. */
export const Hashtag = ({ hashtag, linkStyle }: { hashtag: string; linkStyle?: StyleProp<TextStyle> }) => (
  <Text role="link" onPress={() => search(`#${hashtag}`)} style={linkStyle}>
    <SignedName sign="#" name={hashtag} />
  </Text>
);

async function search(searchTerm: string) {
  // The event goes out only after the dismissal has finished; if that rejects, no search starts.
  await dismissAllModalsAndPopToRoot();
  DeviceEvents.emit(Navigation.NAVIGATE_TO_TAB, { screen: Screens.SEARCH, params: { searchTerm } });
}
