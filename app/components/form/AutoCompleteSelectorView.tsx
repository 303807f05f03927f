import { useEffect, useId, useState } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { Screens } from '@/constants';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { goToScreen } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { DialogOption } from '@/types/integration';
import { changeOpacity, fieldFrame } from '@/utils/theme/color';
import { Footer } from './Footer';
import { Label } from './Label';
import { getItemName, getTextAndValueFromSelectedItem, type SelectableItem, valuesOf } from './selected_items';

export interface AutoCompleteSelectorProps {
  /** "users", "channels" or "dynamic". By default the user chooses from `options`. */
  dataSource?: string;
  /** The team whose channels are offered. By default it is the current one. */
  teamId?: string;
  /** For a "dynamic" field, the options that are selected. */
  options?: readonly DialogOption[];
  /** Loads the options of a "dynamic" field. If it throws, the error is shown in their place. */
  getDynamicOptions?: (term?: string) => Promise<DialogOption[]>;
  /** Ids of users or channels, or values of options. If undefined, the field shows what was chosen last. */
  selected?: string | readonly string[];
  /** Overrides the text in the field, for a parent that may reject a choice. */
  shownText?: string;
  /** Receives an array if `isMultiselect` is set. */
  onSelected: (choice: DialogOption | DialogOption[]) => void;
  isMultiselect?: boolean;
  label?: string;
  placeholder?: string;
  optional?: boolean;
  disabled?: boolean;
  helpText?: string;
  errorText?: string;
  roundedBorders?: boolean;
  teammateNameDisplay: string;
  testID?: string;
}

/** A form's field whose value is chosen on another screen. */
export function AutoCompleteSelectorView({
  label,
  optional,
  roundedBorders = true,
  ...props
}: AutoCompleteSelectorProps) {
  const { disabled = false, helpText, errorText, testID } = props;
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const footerId = useId();
  const placeholder = props.placeholder || formatMessage(SELECT);
  const { text, open } = useChoice(props, placeholder);
  return (
    <View>
      {Boolean(label) && <Label label={label ?? ''} optional={optional} testID={testID} />}
      <Pressable
        role="button"
        aria-describedby={footerId}
        aria-label={[label, text || placeholder].filter(Boolean).join(': ')}
        disabled={disabled}
        onPress={open}
        style={dimsOnPress([
          styles.box,
          roundedBorders && styles.rounded,
          Boolean(errorText) && styles.faulty,
          disabled && styles.disabled,
        ])}
        testID={testID}
      >
        <Text numberOfLines={1} style={[styles.text, !text && styles.placeholder]}>
          {text || placeholder}
        </Text>
        <GlimmarkIcon name="chevron-down" size={20} style={styles.chevron} />
      </Pressable>
      <Footer disabled={disabled} errorText={errorText} helpText={helpText} id={footerId} />
    </View>
  );
}

const SELECT = { id: t('mobile.action_menu.select'), defaultMessage: 'Select an option' };

/** Returns the field's text, and a function that opens the screen for choosing. */
function useChoice(props: AutoCompleteSelectorProps, title: string) {
  const { dataSource, options, selected, onSelected, teammateNameDisplay } = props;
  const intl = useIntl();
  const names = useNames(props);
  const held = keyOf(selected);
  const [pick, setPick] = useState<{ key: string; text: string }>();
  useEffect(() => setPick((last) => (last?.key === held ? last : undefined)), [held]);
  // The names in `pick` may be missing in the database. Use them unless `selected` holds something else by now.
  const text = pick && (selected === undefined || pick.key === held) ? pick.text : names;

  const handleSelect = (picked: SelectableItem | SelectableItem[]) => {
    const toOption = (item: SelectableItem) => getTextAndValueFromSelectedItem(item, teammateNameDisplay, intl.locale);
    const choice = Array.isArray(picked) ? picked.map(toOption) : toOption(picked);
    const chosen = [choice].flat();
    setPick({ key: keyOf(chosen.map(({ value }) => value)), text: chosen.map((option) => option.text).join(', ') });
    onSelected(choice);
  };
  const open = usePreventDoubleTap(() => {
    const { getDynamicOptions, isMultiselect = false, teamId } = props;
    const passProps = { dataSource, getDynamicOptions, handleSelect, isMultiselect, options, selected, teamId };
    return goToScreen(Screens.INTEGRATION_SELECTOR, title, { passProps });
  });
  return { text: props.shownText ?? text, open };
}

const keyOf = (selected: AutoCompleteSelectorProps['selected']) => JSON.stringify(valuesOf(selected));

/** Returns the names of what is selected, from the options or the database. */
function useNames({ dataSource, options, selected, teammateNameDisplay }: AutoCompleteSelectorProps) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const [names, setNames] = useState('');
  // biome-ignore lint/correctness/useExhaustiveDependencies: another array with the same values needs no new names.
  useEffect(() => {
    let isNewest = true;
    const nameOf = (value: string) => getItemName(serverUrl, value, { teammateNameDisplay, intl, dataSource, options });
    Promise.all(valuesOf(selected).map(nameOf)).then((known) => isNewest && setNames(known.join(', ')));
    return () => {
      isNewest = false;
    };
  }, [keyOf(selected), dataSource, options, teammateNameDisplay]);
  return names;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor, errorTextColor }) => ({
  box: {
    alignItems: 'center',
    backgroundColor: centerChannelBg,
    borderColor: fieldFrame(centerChannelColor),
    borderWidth: 1,
    flexDirection: 'row',
    gap: 8,
    minHeight: 40,
    paddingLeft: 12,
    paddingRight: 8,
  },
  rounded: { borderRadius: 4 },
  faulty: { borderColor: errorTextColor },
  disabled: { opacity: 0.5 },
  text: { ...typography('Body', 100), color: centerChannelColor, flex: 1 },
  placeholder: { color: changeOpacity(centerChannelColor, 0.5) },
  chevron: { color: changeOpacity(centerChannelColor, 0.56) },
}));
