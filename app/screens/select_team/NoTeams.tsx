import { ScrollView, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { NoTeamsIllustration } from '@/components/illustrations/NoTeamsIllustration';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

export function NoTeams() {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <View style={styles.circle}>
        <NoTeamsIllustration theme={{ ...theme, centerChannelColor: theme.sidebarText }} />
      </View>
      <FormattedText
        id={t('select_team.no_team.title')}
        defaultMessage="No teams are available to join"
        role="heading"
        style={styles.title}
      />
      <FormattedText
        id={t('select_team.no_team.description')}
        defaultMessage="To join a team, ask a team admin for an invite, or create your own team. You may also want to check your email inbox for an invitation."
        style={styles.description}
      />
    </ScrollView>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarHeaderTextColor, sidebarText }) => ({
  content: {
    alignItems: 'center',
    alignSelf: 'center',
    flexGrow: 1,
    justifyContent: 'center',
    maxWidth: 600,
    padding: 24,
  },
  circle: {
    alignItems: 'center',
    backgroundColor: changeOpacity(sidebarText, 0.08),
    borderRadius: 60,
    height: 120,
    justifyContent: 'center',
    paddingBottom: 18, // centres the drawing, which is off-centre in its own box
    width: 120,
  },
  title: {
    ...typography('Heading', 800, 'SemiBold'),
    color: sidebarHeaderTextColor,
    marginTop: 24,
    textAlign: 'center',
  },
  description: {
    ...typography('Body', 200, 'Regular'),
    color: changeOpacity(sidebarText, 0.72),
    marginTop: 12,
    textAlign: 'center',
  },
}));
