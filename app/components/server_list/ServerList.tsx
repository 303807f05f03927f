/*
 * Lays out the servers as a scrolling list inside a bottom sheet, one ServerItem per server in the
 * order given. The server from the surrounding context is marked as active, and the first row is
 * the one that may show the tutorial. A tablet gets no title but has the button for adding a
 * server below the list; elsewhere the list renders no such button.
 */
import { useIntl } from 'react-intl';
import { FlatList, StyleSheet, View } from 'react-native';
import { BottomSheetContent } from '@/components/sheet/BottomSheetContent';
import { BUTTON_HEIGHT } from '@/constants/bottom_sheet';
import type { ServersModel } from '@/database/models/server';
import { useIsTablet } from '@/hooks/device';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { AddServerButton } from './AddServerButton';
import { ServerItem } from './ServerItem';

/** The content of the sheet with all servers. */
export function ServerList({ servers }: { servers: ServersModel[] }) {
  const { formatMessage } = useIntl();
  const currentUrl = useServerUrl();
  const isTablet = useIsTablet();
  return (
    <BottomSheetContent
      showTitle={!isTablet}
      title={formatMessage({ id: t('your.servers'), defaultMessage: 'Your servers' })}
      showButton={false}
      testID="server_list"
    >
      <View style={[styles.list, isTablet && styles.belowBar]}>
        <FlatList
          data={servers}
          keyExtractor={({ url }) => url}
          renderItem={({ item, index }) => (
            <ServerItem server={item} highlight={index === 0} isActive={item.url === currentUrl} />
          )}
          contentContainerStyle={styles.rows}
        />
      </View>
      {isTablet && <AddServerButton />}
    </BottomSheetContent>
  );
}

/**
 * `belowBar` follows `list` in the array, so on a tablet its bottom margin of 0 replaces
 * BUTTON_HEIGHT. On other devices that height stays free below the rows.
 */
const styles = StyleSheet.create({
  list: { flex: 1, marginBottom: BUTTON_HEIGHT },
  belowBar: { marginBottom: 0, marginTop: 12 },
  rows: { marginVertical: 4 },
});
