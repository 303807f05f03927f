import type { ComponentProps } from 'react';
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { TeamList } from '@/components/team/TeamList';
import { useIsTablet } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

type Props = Pick<ComponentProps<typeof TeamList>, 'teams' | 'onPress' | 'onEndReached' | 'loading' | 'footer'>;

/** The list of teams, in the colours of the sidebar. */
export function TeamPanel(props: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <View style={[styles.panel, useIsTablet() && styles.narrow]}>
      <FormattedText id={t('select_team.title')} defaultMessage="Select a team" role="heading" style={styles.title} />
      <FormattedText
        id={t('select_team.description')}
        defaultMessage="You are not yet a member of any teams. Select one below to get started."
        style={styles.description}
      />
      <TeamList
        {...props}
        iconBackgroundColor={changeOpacity(theme.sidebarText, 0.16)}
        iconTextColor={theme.sidebarText}
        textColor={theme.sidebarText}
      />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarHeaderTextColor, sidebarText }) => ({
  panel: { alignSelf: 'center', flex: 1, paddingHorizontal: 24, paddingTop: 24, width: '100%' },
  narrow: { maxWidth: 600 },
  title: { ...typography('Heading', 800, 'SemiBold'), color: sidebarHeaderTextColor },
  description: {
    ...typography('Body', 200, 'Regular'),
    color: changeOpacity(sidebarText, 0.72),
    marginBottom: 24,
    marginTop: 12,
  },
}));
