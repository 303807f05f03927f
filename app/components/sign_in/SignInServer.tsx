import { Text } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { removeProtocol } from '@/utils/url/url';

/** Says whose login this is, so that nobody gives the password for one server to another. */
export function SignInServer({ name, url }: { name: string; url: string }) {
  const address = removeProtocol(url);
  return <Text style={getStyleSheet(useTheme()).server}>{name === url ? address : `${name} · ${address}`}</Text>;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  server: { ...typography('Heading', 200), color: centerChannelColor, marginBottom: 8 },
}));
