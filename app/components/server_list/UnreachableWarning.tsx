import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

/** Shows while the server's connection is down, but not while it is being made. */
export function UnreachableWarning({ serverUrl }: { serverUrl: string }) {
  const { dndIndicator } = useTheme();
  const styles = getStyleSheet(useTheme());
  const [isUnreachable, setUnreachable] = useState(false);
  useEffect(() => {
    const state = WebsocketManagerSingleton.observeWebsocketState(serverUrl);
    const subscription = state.subscribe((connection) => setUnreachable(connection === 'not_connected'));
    return () => subscription.unsubscribe();
  }, [serverUrl]);
  if (!isUnreachable) return null;
  return (
    <View style={styles.line}>
      <GlimmarkIcon name="alert-outline" size={14.4} color={dndIndicator} />
      <FormattedText
        id={t('server.websocket.unreachable')}
        defaultMessage="Server is unreachable."
        style={styles.text}
      />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ dndIndicator }) => ({
  line: { alignItems: 'center', flexDirection: 'row', marginBottom: 12, top: -4 },
  text: { ...typography('Body', 75), color: dndIndicator, marginLeft: 5 },
}));
