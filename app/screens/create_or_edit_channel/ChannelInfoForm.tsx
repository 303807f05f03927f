import {
  KeyboardAwareScrollView,
  type KeyboardAwareScrollViewHandle,
} from '@platform/react_native/KeyboardAwareScrollView';
import { type ComponentProps, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { Autocomplete } from '@/components/autocomplete/Autocomplete';
import { ErrorTextComponent } from '@/components/form/ErrorTextComponent';
import { FloatingTextInput, type FloatingTextInputHandle } from '@/components/form/FloatingTextInput';
import { OptionItem } from '@/components/option/OptionItem';
import { Channel, General } from '@/constants';
import { COLUMN } from '@/constants/view';
import { t } from '@/i18n/messages';
import { getKeyboardAppearanceFromTheme, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { CatalogueText } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';
import type { Edits, valuesOf } from './edits';
import { useHeaderSuggestions } from './use_header_suggestions';

interface Props {
  values: ReturnType<typeof valuesOf>;
  onChange: (edit: Edits) => void;
  /** The error of the last attempt to save. */
  error?: unknown;
  headerOnly: boolean;
  /** Whether the channel is being created, and can still be made private. */
  isNew: boolean;
}

/** The fields for a channel's name, purpose and header. */
export function ChannelInfoForm({ values, onChange, error, headerOnly, isNew }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const form = useRef<KeyboardAwareScrollViewHandle>(null);
  const purposeField = useRef<FloatingTextInputHandle>(null);
  const headerField = useRef<FloatingTextInputHandle>(null);
  const suggestions = useHeaderSuggestions();
  const [isInHeader, setInHeader] = useState(false);
  const optional = formatMessage({ id: t('channel_modal.optional'), defaultMessage: '(optional)' });
  return (
    <View {...suggestions.areaProps} style={styles.area}>
      <KeyboardAwareScrollView
        ref={form}
        contentContainerStyle={styles.content}
        extraScrollHeight={ROOM_BELOW}
        keyboardShouldPersistTaps="handled"
        onScroll={suggestions.onScroll}
        scrollEventThrottle={16}
        testID="create_or_edit_channel.scroll_view"
      >
        {Boolean(error) && <ErrorTextComponent error={error} textStyle={styles.error} />}
        {isNew && !headerOnly && (
          <PrivateSwitch isOn={values.type === General.PRIVATE_CHANNEL} onChange={(type) => onChange({ type })} />
        )}
        {!headerOnly && (
          <>
            <Field
              label={formatMessage({ id: t('channel_modal.name'), defaultMessage: 'Name' })}
              maxLength={Channel.MAX_CHANNEL_NAME_LENGTH}
              onChangeText={(displayName) => onChange({ displayName })}
              onSubmitEditing={() => purposeField.current?.focus()}
              placeholder={formatMessage({ id: t('channel_modal.nameEx'), defaultMessage: 'Bugs, Marketing' })}
              testID="channel_info_form.display_name.input"
              value={values.displayName}
            />
            <Field
              ref={purposeField}
              help={PURPOSE_HELP}
              label={`${formatMessage({ id: t('channel_modal.purpose'), defaultMessage: 'Purpose' })} ${optional}`}
              onChangeText={(purpose) => onChange({ purpose })}
              onSubmitEditing={() => headerField.current?.focus()}
              placeholder={formatMessage(PURPOSE_EXAMPLE)}
              testID="channel_info_form.purpose.input"
              value={values.purpose}
            />
          </>
        )}
        <View onLayout={suggestions.onBlockLayout}>
          <Field
            ref={headerField}
            help={HEADER_HELP}
            label={`${formatMessage({ id: t('channel_modal.header'), defaultMessage: 'Header' })} ${optional}`}
            multiline
            onChangeText={(header) => onChange({ header })}
            onBlur={() => setInHeader(false)}
            onFocus={() => {
              setInHeader(true);
              form.current?.scrollToPosition(0, suggestions.top - ROOM_ABOVE);
            }}
            onLayout={suggestions.onFieldLayout}
            placeholder={formatMessage(HEADER_EXAMPLE)}
            testID="channel_info_form.header.input"
            value={values.header}
          />
        </View>
      </KeyboardAwareScrollView>
      {isInHeader && (
        <Autocomplete
          {...suggestions.place}
          cursorPosition={values.header.length}
          updateValue={(header) => onChange({ header })}
          value={values.header}
        />
      )}
    </View>
  );
}

interface SwitchProps {
  isOn: boolean;
  onChange: (type: Edits['type']) => void;
}

function PrivateSwitch({ isOn, onChange }: SwitchProps) {
  const { formatMessage } = useIntl();
  return (
    <OptionItem
      type="toggle"
      action={() => onChange(isOn ? General.OPEN_CHANNEL : General.PRIVATE_CHANNEL)}
      containerStyle={getStyleSheet(useTheme()).privateSwitch}
      description={formatMessage(PRIVATE_DESCRIPTION)}
      icon="lock-outline"
      label={formatMessage({ id: t('channel_modal.makePrivate.label'), defaultMessage: 'Make Private' })}
      selected={isOn}
      testID="channel_info_form.make_private"
    />
  );
}

interface FieldProps extends Omit<ComponentProps<typeof FloatingTextInput>, 'theme'> {
  help?: CatalogueText;
}

function Field({ help, ...props }: FieldProps) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <View style={styles.field}>
      <FloatingTextInput
        autoCapitalize="none"
        autoCorrect={false}
        keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
        returnKeyType="next"
        showErrorIcon={false}
        spellCheck={false}
        submitBehavior={props.multiline ? 'newline' : 'submit'}
        theme={theme}
        {...props}
      />
      {help && <Text style={styles.help}>{formatMessage(help)}</Text>}
    </View>
  );
}

const PRIVATE_DESCRIPTION = {
  id: t('channel_modal.makePrivate.description'),
  defaultMessage:
    'When a channel is set to private, only invited team members can access and participate in that channel',
};
const PURPOSE_EXAMPLE = { id: t('channel_modal.purposeEx'), defaultMessage: 'A channel to file bugs and improvements' };
const PURPOSE_HELP = {
  id: t('channel_modal.descriptionHelp'),
  defaultMessage: 'Describe how this channel should be used.',
};
const HEADER_EXAMPLE = { id: t('channel_modal.headerEx'), defaultMessage: 'Use Markdown to format header text' };
const HEADER_HELP = {
  id: t('channel_modal.headerHelp'),
  defaultMessage:
    'Specify text to appear in the channel header beside the channel name. For example, include frequently used links by typing link text [Link Title](https://example.com).',
};

/** Room for the label on the field's upper border. */
const ROOM_ABOVE = 12;
/** Room for the lower border of a field that is higher than its text. */
const ROOM_BELOW = 28;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  area: { flex: 1 },
  content: { ...COLUMN, paddingHorizontal: 20, paddingVertical: 32 },
  error: { marginTop: 0, textAlign: 'center' },
  privateSwitch: { marginBottom: 32 },
  field: { marginBottom: 24 },
  help: { ...typography('Body', 75, 'Regular'), color: changeOpacity(centerChannelColor, 0.5), marginTop: 8 },
}));
