/*
 * Tells the user, with a picture, a heading and a hint, that there is no further team to join.
 */
import { ScrollView } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { NoTeamsIllustration } from '@/components/illustrations/NoTeamsIllustration';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

export function NoOtherTeams() {
  // The theme is needed twice: for the text styles and for the illustration, which takes it as a
  // prop.
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <NoTeamsIllustration theme={theme} />
      <FormattedText
        id={t('team_list.no_other_teams.title')}
        defaultMessage="No additional teams to join"
        role="heading"
        style={styles.title}
      />
      <FormattedText
        id={t('team_list.no_other_teams.description')}
        defaultMessage="To join another team, ask a Team Admin for an invitation, or create your own team."
        style={styles.description}
      />
    </ScrollView>
  );
}

/**
 * `flexGrow` stretches the content to the height of the scroll view, so that it can be centred,
 * yet lets it grow taller and scroll on a small window or with large text. The description's
 * maximum width keeps its lines short on a wide window.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor: color }) => ({
  content: { alignItems: 'center', flexGrow: 1, justifyContent: 'center' },
  title: { ...typography('Heading', 400, 'Regular'), color, marginTop: 16, textAlign: 'center' },
  description: { ...typography('Body', 200, 'Regular'), color, marginTop: 8, maxWidth: 334, textAlign: 'center' },
}));
