/*
 * Shows the shared files, one large or several in a row, and checks them against the limits of the
 * chosen server. The limits are observed in its database, the files come from the shared state,
 * and the outcome goes back there as an error flag. A change to either the files or the limits
 * thus renders the view and checks anew.
 */
import type { SharedItem } from '@platform/media/shared_data';
import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { ScrollView, View } from 'react-native';
import { map } from 'rxjs';
import { FormattedText } from '@/components/formatted/FormattedText';
import { observeCanUploadFiles, observeConfig, observeMaxFileCount } from '@/database/queries/config';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { ErrorLabel } from '@/share_extension/ErrorLabel';
import { SIDE_MARGIN } from '@/share_extension/layout';
import { setShareExtensionGlobalError, useShareExtensionFiles } from '@/share_extension/state';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { getAllowedServerMaxFileSize } from '@/utils/file/file';
import { quietText } from '@/utils/theme/color';
import { findBrokenLimit, type Limits } from './attachment_limits';
import { Single } from './Single';

/**
 * `{count, number}` formats by locale, so 1200 reads "1,200" in English.
 */
const COUNT = { id: t('share_extension.multiple_label'), defaultMessage: '{count, number} attachments' };

/** The shared files. While they break a limit of the server, a text says so and nothing can be sent. */
export const Attachments = withObservables([], ({ database }) => ({
  canUploadFiles: observeCanUploadFiles(database),
  maxFileCount: observeMaxFileCount(database),
  maxFileSize: observeConfig(database).pipe(map(getAllowedServerMaxFileSize)),
}))(AttachmentsView);

function AttachmentsView(limits: Limits) {
  const styles = getStyleSheet(useTheme());
  const { formatMessage } = useIntl();
  const files = useShareExtensionFiles();
  // Derived on each render and not stored, so the text can't lag behind the files. The result is
  // both the message and the values for its placeholders.
  const broken = findBrokenLimit(files, limits);
  const hasError = broken !== undefined;
  // Depends on the boolean, not on `broken`, so the state is written only when the answer flips
  // and not for each new result. It is an effect because other components read this state, which
  // mustn't be set during a render.
  useEffect(() => setShareExtensionGlobalError(hasError), [hasError]);
  // Undefined for an empty list, which the condition below rules out before `Single` gets it.
  const [first] = files;
  return (
    <>
      {first && files.length === 1 ? (
        <View style={styles.single}>
          <Single file={first} maxFileSize={limits.maxFileSize} />
        </View>
      ) : (
        <Multiple files={files} maxFileSize={limits.maxFileSize} />
      )}
      {broken && <ErrorLabel text={formatMessage(broken, broken.values)} />}
    </>
  );
}

/**
 * Each file is keyed by its `value`, so removing one keeps the others mounted. The count stands
 * outside the scroll view and stays in place while the files move sideways.
 */
function Multiple({ files, maxFileSize }: { files: readonly SharedItem[]; maxFileSize: number }) {
  const styles = getStyleSheet(useTheme());
  return (
    <>
      <ScrollView contentContainerStyle={styles.row} horizontal style={styles.list}>
        {files.map((file) => (
          <Single file={file} isSmall key={file.value} maxFileSize={maxFileSize} />
        ))}
      </ScrollView>
      <FormattedText {...COUNT} style={styles.count} values={{ count: files.length }} />
    </>
  );
}

/**
 * A scroll view grows by default; `flexGrow: 0` holds the list to the height of its files.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  single: { alignItems: 'center', marginHorizontal: SIDE_MARGIN, marginTop: 20 },
  list: { flexGrow: 0 },
  // `paddingTop` leaves room for the buttons that remove a file.
  row: { gap: 12, paddingHorizontal: SIDE_MARGIN, paddingTop: 20 },
  count: {
    ...typography('Body', 75),
    color: quietText(centerChannelColor),
    marginHorizontal: SIDE_MARGIN,
    marginTop: 8,
  },
}));
