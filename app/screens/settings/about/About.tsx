import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { Button } from '@/components/Button';
import { FormattedText } from '@/components/formatted/FormattedText';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { BuildConfig } from '@/constants/build_config';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { observeConfig } from '@/database/queries/config';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { copyText } from '@/navigation/copy_text';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiClientConfig } from '@/types/config';
import { changeOpacity, quietText } from '@/utils/theme/color';
import { AboutLink } from './AboutLink';
import { TosPrivacyContainer } from './TosPrivacyContainer';
import { getVersionFacts } from './version_facts';

interface Props {
  componentId: string;
  config: ApiClientConfig;
}

function AboutView({ componentId, config }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <SettingContainer testID="about">
      <View style={styles.head}>
        <GlimmarkIcon name="vorlinde" size={88} style={styles.logo} />
        <Text role="heading" aria-level={2} style={styles.siteName}>
          {config.SiteName}
        </Text>
      </View>
      <View style={styles.section}>
        <Versions componentId={componentId} config={config} />
        <Text style={styles.fact}>
          <AboutLink url={BuildConfig.WebsiteURL} text={BuildConfig.WebsiteURL} />
        </Text>
      </View>
      <View style={styles.section}>
        <TosPrivacyContainer config={config} style={styles.small} />
        <Notice />
        <Text selectable style={styles.small}>
          <FormattedText id={t('about.hash')} defaultMessage="Build Hash:" style={styles.smallTitle} />
          {`\n${config.BuildHash ?? ''}`}
        </Text>
        <Text selectable style={styles.small}>
          <FormattedText id={t('about.date')} defaultMessage="Build Date:" style={styles.smallTitle} />
          {`\n${config.BuildDate ?? ''}`}
        </Text>
      </View>
    </SettingContainer>
  );
}

function Versions({ componentId, config }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const facts = getVersionFacts(intl, config);
  const copy = () =>
    copyText(facts.map(({ line }) => line).join('\n'), {
      barType: SNACK_BAR_TYPE.INFO_COPIED,
      sourceScreen: componentId,
    });
  return (
    <View style={styles.facts}>
      {facts.map(({ title, value }) => (
        <Text key={title} style={styles.fact}>
          <Text style={styles.factTitle}>{title}</Text> {value}
        </Text>
      ))}
      <Button
        buttonContainerStyle={styles.copy}
        emphasis="tertiary"
        iconName="content-copy"
        iconSize={15}
        onPress={copy}
        size="m"
        text={intl.formatMessage({ id: t('settings.about.button.copyInfo'), defaultMessage: 'Copy info' })}
        theme={theme}
      />
    </View>
  );
}

function Notice() {
  const { formatMessage } = useIntl();
  const server = formatMessage({ id: t('settings.notice_platform_link'), defaultMessage: 'server' });
  const apps = formatMessage({ id: t('settings.notice_mobile_link'), defaultMessage: 'mobile apps' });
  return (
    <FormattedText
      id={t('settings.notice_text')}
      defaultMessage="Tavelune is made possible by the open source software used in our {platform} and {mobile}."
      style={getStyleSheet(useTheme()).small}
      values={{
        platform: <AboutLink url={BuildConfig.ServerNoticeURL} text={server} />,
        mobile: <AboutLink url={new URL(BuildConfig.MobileNoticeURL, location.origin).href} text={apps} />,
      }}
    />
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor: color }) => ({
  head: { alignItems: 'center', gap: 8, paddingHorizontal: 20, paddingVertical: 24 },
  logo: { color },
  siteName: { ...typography('Heading', 800), color, maxWidth: '100%', textAlign: 'center' },
  section: {
    borderTopColor: changeOpacity(color, 0.16),
    borderTopWidth: 1,
    gap: 16,
    marginHorizontal: 20,
    paddingVertical: 20,
  },
  facts: { gap: 4 },
  fact: { ...typography('Body', 200), color },
  factTitle: typography('Body', 200, 'SemiBold'),
  copy: { alignSelf: 'flex-start', marginTop: 12, maxWidth: '100%', minWidth: 120 },
  small: { ...typography('Body', 75), color: quietText(color) },
  smallTitle: typography('Body', 75, 'SemiBold'),
}));

export const About = withObservables([], ({ database }) => ({ config: observeConfig(database) }))(AboutView);
