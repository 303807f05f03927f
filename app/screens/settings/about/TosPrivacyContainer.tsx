import { useIntl } from 'react-intl';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { AboutLinks } from '@/constants/build_config';
import { t } from '@/i18n/messages';
import type { ApiClientConfig } from '@/types/config';
import { AboutLink } from './AboutLink';

const TERMS = { id: t('mobile.tos_link'), defaultMessage: 'Terms of Service' };
const PRIVACY = { id: t('mobile.privacy_link'), defaultMessage: 'Privacy Policy' };

/** Links to the terms and the privacy policy of the app. The server's configuration decides which of them are shown. */
export function TosPrivacyContainer({ config, style }: { config: ApiClientConfig; style: StyleProp<TextStyle> }) {
  const { formatMessage } = useIntl();
  const hasTerms = Boolean(config.TermsOfServiceLink);
  const hasPrivacy = Boolean(config.PrivacyPolicyLink);
  if (!hasTerms && !hasPrivacy) return null;
  return (
    <Text style={style}>
      {hasTerms && <AboutLink url={AboutLinks.TERMS_OF_SERVICE} text={formatMessage(TERMS)} />}
      {hasTerms && hasPrivacy && ' - '}
      {hasPrivacy && <AboutLink url={AboutLinks.PRIVACY_POLICY} text={formatMessage(PRIVACY)} />}
    </Text>
  );
}
