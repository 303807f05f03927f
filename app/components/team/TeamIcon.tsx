/*
 * Shows a picture loaded from the server and falls back to two upper-case letters when there is
 * none or when loading fails. A failure is kept in state as the address concerned, and
 * `AnotherTry` is mounted as long as one is kept; its callback forgets the failure, which brings
 * the image back. The letters are hidden from screen readers, so the surroundings must supply the
 * name.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { Image, Text, View } from 'react-native';
import { buildAbsoluteUrl } from '@/actions/remote/file';
import { buildTeamIconUrl } from '@/actions/remote/team';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { useServerUrl } from '@/hooks/server_context';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { fixedSize, typography } from '@/theme/typography';
import { pictureAddress } from '@/utils/file/picture_address';
import { firstCharacters } from '@/utils/text/characters';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  id: string;
  displayName: string;
  /** 0 or undefined if the team has no picture. */
  lastIconUpdate?: number;
  selected?: boolean;
  smallText?: boolean;
  textColor?: string;
  backgroundColor?: string;
  testID?: string;
}

/** A team's picture, or the first letters of its name. It fills its parent. */
export function TeamIcon({ id, displayName, lastIconUpdate, selected = false, smallText = false, ...props }: Props) {
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  const { locale } = useIntl();
  // An address rather than a flag: if "A" has failed and the props now lead to "B", the two differ
  // and "B" is tried without any reset.
  const [failed, setFailed] = useState('');
  // Both 0 and undefined give an empty path, which also leaves `address` empty, so no request is
  // made.
  const path = lastIconUpdate ? buildTeamIconUrl(serverUrl, id, lastIconUpdate) : '';
  const address = path && buildAbsoluteUrl(serverUrl, path);
  const hasPicture = address !== '' && address !== failed;
  // Comes last in the style array, so it replaces the background behind a picture as well as
  // behind letters.
  const color = props.backgroundColor && { backgroundColor: props.backgroundColor };
  return (
    <View
      style={[styles.box, hasPicture ? styles.behindPicture : styles.behindText, selected && styles.selected, color]}
      testID={props.testID}
    >
      {hasPicture ? (
        <Image
          key={address}
          source={{ uri: pictureAddress(address) }}
          onError={() => setFailed(address)}
          style={styles.picture}
        />
      ) : (
        <Text
          aria-hidden
          style={[styles.text, smallText && styles.smallText, props.textColor && { color: props.textColor }]}
        >
          {firstCharacters(displayName, 2).toLocaleUpperCase(locale)}
        </Text>
      )}
      {failed && <AnotherTry onReconnection={() => setFailed('')} />}
    </View>
  );
}

/**
 * The box clips its content, which gives the picture the rounded corners. White shows through a
 * picture's transparent parts.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg, sidebarText }) => ({
  box: {
    alignItems: 'center',
    borderRadius: 8,
    height: '100%',
    justifyContent: 'center',
    overflow: 'hidden',
    width: '100%',
  },
  selected: { borderRadius: 6 },
  behindPicture: { backgroundColor: sidebarBg },
  behindText: { backgroundColor: changeOpacity(sidebarText, 0.16) },
  picture: { backgroundColor: 'white', height: '100%', width: '100%' },
  text: { ...fixedSize(typography('Heading', 400, 'SemiBold')), color: sidebarText },
  smallText: fixedSize(typography('Heading', 200, 'SemiBold')),
}));
