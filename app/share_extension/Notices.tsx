/** What stands in the place of a share that can't be sent. */

import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { COLUMN } from '@/constants/view';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { CatalogueText } from '@/utils/server/client_error';
import { quietText } from '@/utils/theme/color';

/**
 * Stands for the stage `noServers`. Like the other notices it takes no props, so `ShareExtension`
 * can render whichever one the stage picks in the same way.
 */
export const NoServers = () => (
  <Notice
    title={{ id: t('extension.no_servers.title'), defaultMessage: 'Not connected to any servers' }}
    description={{
      id: t('extension.no_servers.description'),
      defaultMessage: "To share content, you'll need to be logged in to a Tavelune server.",
    }}
  />
);

/**
 * Differs from `NoServers` in what the user has to do: here a login isn't enough, a team is needed
 * as well.
 */
export const NoMemberships = () => (
  <Notice
    title={{ id: t('extension.no_memberships.title'), defaultMessage: 'Not a member of any team yet' }}
    description={{
      id: t('extension.no_memberships.description'),
      defaultMessage: "To share content, you'll need to be a member of a team on a Tavelune server.",
    }}
  />
);

/**
 * Offers no button to try again, since the content has to come from the other app once more.
 */
export const Unreadable = () => (
  <Notice
    title={{ id: t('extension.unreadable.title'), defaultMessage: 'Nothing to share' }}
    description={{
      id: t('extension.unreadable.description'),
      defaultMessage: 'The shared content couldn’t be read. Share it once more from the other app.',
    }}
  />
);

/**
 * Lays out the texts for all three notices. Each text is an id with its default message, spread
 * into `FormattedText`, so the translation happens there and not in the callers. The title has the
 * role of a header for screen readers.
 */
function Notice({ title, description }: { title: CatalogueText; description: CatalogueText }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.notice}>
      <FormattedText {...title} accessibilityRole="header" style={styles.title} />
      <FormattedText {...description} style={styles.description} />
    </View>
  );
}

/**
 * `flex: 1` with `justifyContent` puts the texts in the middle of the height that is left on the
 * screen.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  notice: { ...COLUMN, flex: 1, gap: 8, justifyContent: 'center', padding: 32 },
  title: { ...typography('Heading', 400), color: centerChannelColor, textAlign: 'center' },
  description: { ...typography('Body', 200), color: quietText(centerChannelColor), textAlign: 'center' },
}));
