/*
 * Draws the switches and the keyword field that decide what counts as a mention. It keeps no state
 * of its own: the parent passes in the settings and the unfinished text, and gets each edit back
 * through `onChange` or `onType`. An edit names only the field it changes, so the parent has to
 * merge it into the rest.
 */
import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import { FloatingTextChipsInput } from '@/components/form/FloatingTextChipsInput';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { t } from '@/i18n/messages';
import { SettingSwitch } from '@/screens/settings/SettingSwitch';
import { getKeyboardAppearanceFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { COMMA, getUniqueKeywordsFromInput, type MentionProps } from './mention_props';

interface Props {
  /**
   * Without a first name, or with an empty one, its switch is left out. The same goes for the
   * username.
   */
  firstName?: string;
  username?: string;
  mentions: MentionProps;
  /** The text in the keyword field that hasn't become a keyword yet. */
  typed: string;
  onChange: (changes: Partial<MentionProps>) => void;
  onType: (typed: string) => void;
}

const HEADER = {
  id: t('notification_settings.mentions.keywords_mention'),
  defaultMessage: 'Keywords that trigger mentions',
};
const FIRST_NAME = {
  id: t('notification_settings.mentions.sensitiveName'),
  defaultMessage: 'Your case sensitive first name',
};
const USERNAME = {
  id: t('notification_settings.mentions.sensitiveUsername'),
  defaultMessage: 'Your non-case sensitive username',
};
const CHANNEL = { id: t('notification_settings.mentions.channelWide'), defaultMessage: 'Channel-wide mentions' };
const KEYWORDS = { id: t('notification_settings.mentions.keywords'), defaultMessage: 'Enter other keywords' };
const FOOTER = {
  id: t('notification_settings.mentions.keywordsLabel'),
  defaultMessage: 'Keywords are not case-sensitive. Separate keywords with commas.',
};

export function MentionSettings(props: Props) {
  const { firstName, username, mentions, onChange } = props;
  const { formatMessage } = useIntl();
  // The names are tested with `? … : null` because `&&` would leave an empty name itself among the
  // children, and React Native expects text only inside a Text component.
  return (
    <SettingBlock headerText={HEADER} footerText={FOOTER}>
      {firstName ? (
        <SettingSwitch
          description={formatMessage(FIRST_NAME)}
          isOn={mentions.first_name}
          label={firstName}
          onChange={(first_name) => onChange({ first_name })}
        />
      ) : null}
      {username ? (
        <SettingSwitch
          description={formatMessage(USERNAME)}
          isOn={mentions.usernameMention}
          label={username}
          onChange={(usernameMention) => onChange({ usernameMention })}
        />
      ) : null}
      <SettingSwitch
        description={formatMessage(CHANNEL)}
        isOn={mentions.channel}
        label="@channel, @all, @here"
        onChange={(channel) => onChange({ channel })}
      />
      <Keywords {...props} />
    </SettingBlock>
  );
}

/**
 * Text becomes keywords when it contains a comma or is submitted. Typing "red" only reports the
 * text; the comma in "red," makes `add` run, which appends "red" and drops the empty piece behind
 * the comma. Pasting "red,green" adds both at once.
 */
function Keywords({ mentions: { mentionKeywords: keywords }, typed, onChange, onType }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  // Empties the field even if the text adds nothing, as with a lone comma or a keyword that is
  // already there. The list then goes to `onChange` with the same contents.
  function add(text: string) {
    onType('');
    onChange({ mentionKeywords: getUniqueKeywordsFromInput(text, keywords) });
  }
  // A chip is removed by its text, not its position, so equal keywords in the stored list would go
  // together. The comma test comes before `onType`, so text with a comma isn't kept as unfinished.
  return (
    <FloatingTextChipsInput
      autoCapitalize="none"
      autoCorrect={false}
      chipsValues={keywords}
      containerStyle={styles.field}
      keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
      label={formatMessage(KEYWORDS)}
      onChipRemove={(removed) => onChange({ mentionKeywords: keywords.filter((keyword) => keyword !== removed) })}
      onTextInputChange={(text) => (COMMA.test(text) ? add(text) : onType(text))}
      onTextInputSubmitted={() => add(typed)}
      returnKeyType="done"
      textInputValue={typed}
      theme={theme}
    />
  );
}

const styles = StyleSheet.create({ field: { marginHorizontal: 20, marginTop: 20 } });
