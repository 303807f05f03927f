/*
 * Prints a server's name and its address without the protocol in one line of text, or the address
 * alone if the name is merely the url.
 */
import { Text } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { setApart } from '@/utils/text/direction';
import { removeProtocol } from '@/utils/url/url';

interface Props {
  name: string;
  url: string;
  isCentred?: boolean;
}

/** Says whose login this is, so that nobody gives the password for one server to another. */
export function SignInServer({ name, url, isCentred }: Props) {
  const styles = getStyleSheet(useTheme());
  // The name is compared with the full `url`, not with this shortened form, so a server named
  // "Work" shows both parts.
  const address = removeProtocol(url);
  return (
    <Text style={[styles.server, isCentred && styles.centred]}>
      {name === url ? address : `${setApart(name)} · ${address}`}
    </Text>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  server: { ...typography('Heading', 200), color: centerChannelColor, marginBottom: 8 },
  centred: { textAlign: 'center' },
}));
