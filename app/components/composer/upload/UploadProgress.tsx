import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ProgressBar } from '@/components/file/ProgressBar';
import { DraftUploadManagerSingleton } from '@/managers/draft_upload_manager';
import { useTheme } from '@/theme/theme_context';

/** Covers the preview of a file while it is uploaded. Only this component is rendered for each step of the progress. */
export function UploadProgress({ clientId, name }: { clientId: string | undefined; name: string }) {
  const { buttonBg } = useTheme();
  const [progress, setProgress] = useState(0);
  useEffect(() => DraftUploadManagerSingleton.registerProgressHandler(clientId, setProgress), [clientId]);
  return (
    <View style={styles.veil}>
      <View style={styles.bar}>
        <ProgressBar progress={progress} color={buttonBg} label={name} style={styles.track} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  veil: { backgroundColor: 'rgba(0, 0, 0, 0.1)', inset: 0, position: 'absolute' },
  // `ProgressBar` has 10 points of space above and below its track.
  bar: { bottom: -7, left: 3, position: 'absolute', right: 3 },
  track: { backgroundColor: 'rgba(255, 255, 255, 0.8)' },
});
