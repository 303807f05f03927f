import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Button } from '@/components/Button';
import { FormattedText } from '@/components/formatted/FormattedText';
import { LateSpinner } from '@/components/LateSpinner';
import { Markdown } from '@/components/markdown/Markdown';
import { getMarkdownBlockStyles, getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { observeConfigValue } from '@/database/queries/config';
import { observeShowToS } from '@/database/queries/terms';
import { useSafeAreaInsets } from '@/hooks/device';
import { useServerUrl, withServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissOverlay } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { CatalogueText } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';
import { useTerms } from './use_terms';

interface Props {
  componentId: string;
  siteName?: string;
  /** Whether the user still has to accept the terms. */
  showToS: boolean;
}

/** Covers all screens until the user accepts the server's terms or logs out. */
function TermsOfServiceView({ componentId, siteName, showToS }: Props) {
  const { top, right, bottom, left } = useSafeAreaInsets();
  const styles = getStyleSheet(useTheme());
  const terms = useTerms(componentId, siteName);
  useOpenMark(componentId);
  useEffect(() => {
    if (!showToS) void dismissOverlay(componentId);
  }, [showToS, componentId]);
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      <View style={[styles.room, { paddingTop: top, paddingRight: right, paddingBottom: bottom, paddingLeft: left }]}>
        {terms.isLoading ? (
          <LateSpinner color="sidebarText" />
        ) : (
          <View style={styles.card}>
            <FormattedText {...texts.title} role="heading" style={styles.title} />
            <Content {...terms} />
          </View>
        )}
      </View>
    </View>
  );
}

export const TermsOfService = withServerUrl(
  withObservables(['serverUrl'], ({ database, serverUrl }) => ({
    siteName: observeConfigValue(database, 'SiteName'),
    showToS: observeShowToS(database, serverUrl),
  }))(TermsOfServiceView),
);

/**
 * Marks the terms as open, so that they aren't opened a second time. When their server is signed out they draw nothing
 * any more, and close here: they would still take all touches from the server that follows.
 */
function useOpenMark(componentId: string) {
  const serverUrl = useServerUrl();
  useEffect(() => {
    NavigationStoreSingleton.setToSOpen(true);
    return () => {
      NavigationStoreSingleton.setToSOpen(false);
      if (!Object.hasOwn(DatabaseManagerSingleton.serverDatabases, serverUrl)) void dismissOverlay(componentId);
    };
  }, [componentId, serverUrl]);
}

function Content({ isAnswering, text, load, leave, accept, decline }: ReturnType<typeof useTerms>) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  if (text === undefined) {
    return (
      <>
        <FormattedText {...texts.failure} style={styles.failure} />
        <FormattedText {...texts.failureDetails} style={styles.details} />
        <Choice disabled={isAnswering} yes={texts.retry} onYes={load} no={texts.logout} onNo={leave} />
      </>
    );
  }
  return (
    <>
      <ScrollView style={styles.scroller}>
        <Markdown
          baseTextStyle={styles.text}
          blockStyles={getMarkdownBlockStyles(theme)}
          disableAtMentions
          disableChannelLink
          disableGallery
          disableHashtags
          location={Screens.TERMS_OF_SERVICE}
          textStyles={getMarkdownTextStyles(theme)}
          value={text}
        />
      </ScrollView>
      <Choice disabled={isAnswering} yes={texts.accept} onYes={accept} no={texts.decline} onNo={decline} />
    </>
  );
}

interface ChoiceProps {
  disabled: boolean;
  yes: CatalogueText;
  onYes: () => void;
  no: CatalogueText;
  onNo: () => void;
}

function Choice({ disabled, yes, onYes, no, onNo }: ChoiceProps) {
  const { formatMessage } = useIntl();
  const look = { disabled, size: 'lg', theme: useTheme() } as const;
  return (
    <>
      <Button {...look} text={formatMessage(yes)} onPress={onYes} buttonContainerStyle={styles.yes} />
      <Button {...look} emphasis="link" text={formatMessage(no)} onPress={onNo} />
    </>
  );
}

const texts = {
  title: { id: t('terms_of_service.title'), defaultMessage: 'Terms of Service' },
  accept: { id: t('terms_of_service.acceptButton'), defaultMessage: 'Accept' },
  decline: { id: t('terms_of_service.decline'), defaultMessage: 'Decline' },
  failure: { id: t('terms_of_service.error.title'), defaultMessage: 'Failed to get the ToS.' },
  failureDetails: {
    id: t('terms_of_service.error.description'),
    defaultMessage: 'It was not possible to get the Terms of Service from the Server.',
  },
  retry: { id: t('terms_of_service.error.retry'), defaultMessage: 'Retry' },
  logout: { id: t('terms_of_service.error.logout'), defaultMessage: 'Logout' },
};

const styles = StyleSheet.create({ yes: { marginBottom: 10 } });

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  screen: { alignItems: 'center', backgroundColor: 'rgba(0, 0, 0, 0.5)', flex: 1, justifyContent: 'center' },
  room: { justifyContent: 'center', maxHeight: '100%', maxWidth: 680, width: '100%' },
  card: {
    backgroundColor: centerChannelBg,
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderRadius: 12,
    borderWidth: 1,
    flexShrink: 1,
    margin: 10,
    padding: 24,
  },
  title: {
    ...typography('Heading', 600),
    borderBottomColor: changeOpacity(centerChannelColor, 0.16),
    borderBottomWidth: 1,
    color: centerChannelColor,
    marginBottom: 12,
    paddingBottom: 12,
  },
  scroller: { flexGrow: 0, marginBottom: 24 },
  text: { ...typography('Body', 100), color: centerChannelColor },
  failure: { ...typography('Heading', 400), color: centerChannelColor },
  details: { ...typography('Body', 200), color: centerChannelColor, marginBottom: 24 },
}));
