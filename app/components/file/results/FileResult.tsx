import { type ComponentProps, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { File } from '@/components/file/File';
import { getNumberFileMenuOptions } from '@/components/gallery/file_order';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { useIsTablet } from '@/hooks/device';
import { dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import type { ApiFileInfo } from '@/types/file';
import type { Clock } from '@/utils/time/time_text';
import { showMobileOptionsBottomSheet } from './MobileOptions';
import { OptionMenus } from './OptionMenus';
import { type RowPlace, TabletOptions } from './TabletOptions';
import type { FileRun } from './Toasts';

interface Props extends Omit<ComponentProps<typeof File>, 'file'> {
  fileInfo: ApiFileInfo;
  clock: Clock;
  onAction: (action: FileRun['action']) => void;
}

export function FileResult({ fileInfo, onAction, ...card }: Props) {
  const theme = useTheme();
  const isTablet = useIsTablet();
  const row = useRef<ViewInstance>(null);
  const [menuAt, setMenuAt] = useState<RowPlace>();
  const canCopyLink = !useIsCopyProtected() && card.publicLinkEnabled;
  const options = { fileInfo, onAction, canCopyLink, canDownloadFiles: card.canDownloadFiles };
  const closeMenu = () => setMenuAt(undefined);

  function openOptions() {
    // biome-ignore lint/complexity/useMaxParams: React Native tells four numbers.
    if (isTablet) return row.current?.measureInWindow((x, y, width, height) => setMenuAt({ x, y, width, height }));
    const menu = <OptionMenus {...options} close={dismissBottomSheet} />;
    showMobileOptionsBottomSheet(theme, fileInfo, {
      clock: card.clock,
      options: menu,
      numOptions: getNumberFileMenuOptions({ canDownloadFiles: card.canDownloadFiles, publicLinkEnabled: canCopyLink }),
    });
  }

  return (
    <View ref={row} style={styles.row}>
      <File
        {...card}
        asCard
        inViewPort
        file={fileInfo}
        onOptionsPress={openOptions}
        optionSelected={menuAt !== undefined}
      />
      {menuAt && (
        <TabletOptions row={menuAt} onClose={closeMenu}>
          <OptionMenus {...options} close={closeMenu} />
        </TabletOptions>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ row: { marginBottom: 10, marginHorizontal: 20 } });
