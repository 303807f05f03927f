import { ScrollView, StyleSheet, View } from 'react-native';
import { COLUMN } from '@/constants/view';
import { ChosenServer } from './ChosenServer';
import { ContentView } from './content/ContentView';
import { ServerOption } from './content/Options';
import { SIDE_MARGIN } from './layout';
import { useIsSending } from './state';

/** Nothing can be changed while the share is on its way. Without a server there is only the row that chooses one. */
export function ShareScreen() {
  const isSending = useIsSending();
  return (
    <ScrollView bounces={false} keyboardDismissMode="on-drag" keyboardShouldPersistTaps="handled">
      <View inert={isSending} style={[styles.content, isSending && styles.sending]}>
        <ChosenServer fallback={<ServerOption name="" />}>
          <ContentView />
        </ChosenServer>
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  content: { ...COLUMN, paddingBottom: SIDE_MARGIN },
  sending: { opacity: 0.56 },
});
