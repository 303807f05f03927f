/*
 * Lets the user pick a message's priority and, where the server allows it, extra notification
 * switches. The choice lives in a local draft: the options and switches replace it through
 * `onChange`, and the footer's "Apply" hands it to the caller and closes the sheet. Cancelling
 * only closes, so the caller's value stays as it was. The set of visible switches is derived from
 * the draft on each render and also decides the sheet's height.
 */
import { Platform } from '@platform/react_native/platform';
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { getItemHeightWithDescription, ITEM_HEIGHT, OptionItem } from '@/components/option/OptionItem';
import { Screens } from '@/constants';
import { PostPriorityColors, PostPriorityType } from '@/constants/post';
import { useIsTablet } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import type { ApiPostPriority } from '@/types/post';
import { bottomSheetSnapPoint } from '@/utils/device';
import { changeOpacity, colouredText } from '@/utils/theme/color';
import { FOOTER_HEIGHT, FooterActions, PostPriorityPickerFooter } from './PostPriorityPickerFooter';

interface Props {
  closeButtonId?: string;
  /** The priority when the sheet opens. */
  postPriority: ApiPostPriority;
  /** Called when the user presses "Apply". */
  updatePostPriority: (priority: ApiPostPriority) => void;
  isPostAcknowledgementEnabled: boolean;
  isPersistenNotificationsEnabled: boolean;
  /**
   * In minutes; it fills the placeholder in the description of persistent notifications.
   */
  persistentNotificationInterval: number;
}

const close = () => void dismissBottomSheet(Screens.POST_PRIORITY_PICKER);

export function PostPriorityPickerView(props: Props) {
  // The prop is only the starting value. If it changes while the sheet is open, the user's draft
  // isn't overwritten.
  const [chosen, setChosen] = useState(props.postPriority);
  // Created anew on each render, so it sees the latest draft.
  const apply = usePreventDoubleTap(() => {
    props.updatePostPriority(chosen);
    close();
  });
  const mayPersist = props.isPersistenNotificationsEnabled && chosen.priority === PostPriorityType.URGENT;
  // Relies on the order of `SWITCHES`: acknowledgement first, persistent notifications second.
  // "Urgent" with both features enabled gives two switches, another priority gives one, and
  // without acknowledgements there are none, even for "Urgent".
  const switches = props.isPostAcknowledgementEnabled ? SWITCHES.slice(0, mayPersist ? 2 : 1) : [];
  const interval = props.persistentNotificationInterval;
  return (
    <FooterActions value={{ onApply: apply, onCancel: close }}>
      <BottomSheet
        componentId={Screens.POST_PRIORITY_PICKER}
        closeButtonId={props.closeButtonId}
        footerComponent={PostPriorityPickerFooter}
        renderContent={() => <Choices {...{ chosen, switches, interval }} onChange={setChosen} />}
        snapPoints={[1, BASE_HEIGHT + switches.length * SWITCH_HEIGHT]}
        testID="post_options"
      />
    </FooterActions>
  );
}

interface ChoicesProps {
  chosen: ApiPostPriority;
  /**
   * The element type comes from the constant itself, so `field` is known to be one of its literal
   * names and can index the priority.
   */
  switches: readonly (typeof SWITCHES)[number][];
  interval: number;
  onChange: (priority: ApiPostPriority) => void;
}

/**
 * Picking a priority builds a new object from the priority and the acknowledgement only, which is
 * how the persistent flag gets lost: urgent with both switches on becomes important with just the
 * acknowledgement, and going back to urgent shows the second switch off. A switch, in contrast,
 * copies the whole draft and changes its own field. On a tablet both the heading and the space for
 * the footer are left out.
 */
function Choices({ chosen, switches, interval, onChange }: ChoicesProps) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const isTablet = useIsTablet();
  return (
    <View style={!isTablet && styles.aboveFooter}>
      {!isTablet && (
        <View style={styles.heading}>
          <FormattedText {...TITLE} role="heading" style={styles.title} />
          <FormattedText {...BETA} style={styles.beta} />
        </View>
      )}
      {PRIORITIES.map(({ priority, label, ...look }) => (
        <OptionItem
          key={priority}
          {...look}
          type="select"
          label={formatMessage(label)}
          selected={chosen.priority === priority}
          action={() => onChange({ priority, requested_ack: chosen.requested_ack })}
          testID={`post_priority_picker_item.${priority || 'standard'}`}
        />
      ))}
      {switches.length > 0 && <View style={styles.line} />}
      {switches.map(({ field, label, description, icon }) => (
        <OptionItem
          key={field}
          type="toggle"
          icon={icon}
          label={formatMessage(label)}
          description={formatMessage(description, { interval })}
          selected={Boolean(chosen[field])}
          action={(isOn) => onChange({ ...chosen, [field]: isOn })}
          containerStyle={styles.switch}
          testID={`post_priority_picker_item.${field}`}
        />
      ))}
    </View>
  );
}

/**
 * The 3 stands for the three entries of `PRIORITIES` and has to change with them. Apart from those
 * rows the sum is 42 + 94 + 15 = 151 on iOS and 166 elsewhere. These constants may stand below the
 * components because they are read only during rendering, when the module has finished loading.
 */
const BASE_HEIGHT = 42 + FOOTER_HEIGHT + bottomSheetSnapPoint(3, ITEM_HEIGHT) + (Platform.OS === 'ios' ? 15 : 30);
/**
 * Added once per visible switch, so the sheet grows when "Urgent" brings in the second one.
 */
const SWITCH_HEIGHT = 17 + getItemHeightWithDescription(2);

const TITLE = { id: t('post_priority.picker.title'), defaultMessage: 'Message priority' };
const BETA = { id: t('post_priority.picker.beta'), defaultMessage: 'BETA' };

/**
 * Shown in this order. Whatever an entry has besides `priority` and `label` is passed on to its
 * option as it is, so "Standard", which names no icon colour, leaves that to the option.
 */
const PRIORITIES = [
  {
    priority: PostPriorityType.STANDARD,
    label: { id: t('post_priority.picker.label.standard'), defaultMessage: 'Standard' },
    icon: 'message-text-outline',
  },
  {
    priority: PostPriorityType.IMPORTANT,
    label: { id: t('post_priority.picker.label.important'), defaultMessage: 'Important' },
    icon: 'alert-circle-outline',
    iconColor: PostPriorityColors.IMPORTANT,
  },
  {
    priority: PostPriorityType.URGENT,
    label: { id: t('post_priority.picker.label.urgent'), defaultMessage: 'Urgent' },
    icon: 'alert-outline',
    iconColor: PostPriorityColors.URGENT,
  },
] as const;

/**
 * `field` is the property of the priority that a switch sets, and the position matters because the
 * view takes entries from the front. Both descriptions are formatted with the interval, though
 * only the second uses it: 1 gives "every minute", 5 gives "every 5 minutes".
 */
const SWITCHES = [
  {
    field: 'requested_ack',
    icon: 'check-circle-outline',
    label: { id: t('post_priority.picker.label.request_ack'), defaultMessage: 'Request acknowledgement' },
    description: {
      id: t('post_priority.picker.label.request_ack.description'),
      defaultMessage: 'An acknowledgement button will appear with your message',
    },
  },
  {
    field: 'persistent_notifications',
    icon: 'bell-ring-outline',
    label: {
      id: t('post_priority.picker.label.persistent_notifications'),
      defaultMessage: 'Send persistent notifications',
    },
    description: {
      id: t('post_priority.picker.label.persistent_notifications.description'),
      defaultMessage:
        'Recipients are notified every {interval, plural, one {minute} other {{interval} minutes}} until they acknowledge or reply.',
    },
  },
] as const;

/**
 * The heading may wrap and its title may shrink, so a long translation or large text moves to
 * another line instead of running off the sheet.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  /** The footer covers the lower edge of a phone's sheet. */
  aboveFooter: { paddingBottom: textSized(FOOTER_HEIGHT) },
  heading: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginBottom: 12 },
  title: { ...typography('Heading', 600, 'SemiBold'), color: centerChannelColor, flexShrink: 1 },
  beta: {
    ...typography('Body', 25, 'SemiBold'),
    backgroundColor: colouredText(PostPriorityColors.IMPORTANT, '#000'),
    borderRadius: 4,
    color: '#fff',
    paddingHorizontal: 4,
  },
  line: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1, marginTop: 8 },
  switch: { marginTop: 8 },
}));
