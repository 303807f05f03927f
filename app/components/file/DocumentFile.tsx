import { type Ref, useImperativeHandle, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { useTheme } from '@/theme/theme_context';
import type { ApiFileInfo } from '@/types/file';
import { changeOpacity } from '@/utils/theme/color';
import { Document, type DocumentRef } from './Document';
import { FileIconButton } from './FileIconButton';
import { ProgressBar } from './ProgressBar';
import { useDownloadFileAndPreview } from './use_download_file_and_preview';

interface Props {
  ref?: Ref<DocumentRef>;
  file: ApiFileInfo;
  canDownloadFiles: boolean;
  /** Ignores presses on the icon, but not calls of `handlePreviewPress`. */
  disabled?: boolean;
  backgroundColor?: string;
}

/** A document's icon. A press downloads the file and opens it. Another press during the download cancels it. */
export function DocumentFile({ ref, file, canDownloadFiles, disabled, backgroundColor }: Props) {
  const { buttonBg } = useTheme();
  const { downloading, progress, toggleDownloadAndPreview } = useDownloadFileAndPreview(file);
  // By default the track is white, and nothing would be visible until the first bytes arrive.
  const track = { backgroundColor: changeOpacity(buttonBg, 0.32) };
  const inner = useRef<DocumentRef>(null);
  const handlePreviewPress = () => inner.current?.handlePreviewPress();
  useImperativeHandle(ref, () => ({ handlePreviewPress }));
  return (
    <Document {...{ file, canDownloadFiles }} ref={inner} downloadAndPreviewFile={toggleDownloadAndPreview}>
      <FileIconButton {...{ file, backgroundColor, disabled }} onPress={handlePreviewPress} />
      {downloading && (
        <View style={styles.progress}>
          <ProgressBar progress={progress} color={buttonBg} label={file.name} style={track} />
        </View>
      )}
    </Document>
  );
}

const styles = StyleSheet.create({
  // The bar covers the icon, and must let through the press that cancels the download.
  progress: { bottom: -13, left: 2, pointerEvents: 'none', position: 'absolute', width: 44 },
});
