/*
 * Draws the row that leads to the drafts, with their number at its end, in the styles shared with
 * the channel rows. A press first announces `DRAFT` as the active screen and then switches to the
 * drafts. The highlight comes back from the parent as a prop, so the button keeps no state of its
 * own.
 */
import { useIntl } from 'react-intl';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { switchToGlobalDrafts } from '@/actions/local/draft';
import { getStyleSheet as getRowStyles, textStyle } from '@/components/channel/channel_item_styles';
import { dimsOnPress } from '@/components/press_feedback';
import { Events } from '@/constants';
import { DRAFT } from '@/constants/screens';
import { useIsTablet } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { DeviceEvents } from '@/utils/device_events';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  /**
   * `CategoriesList` renders the button only for a count above 0, so an empty list needs no case
   * here.
   */
  draftsCount: number;
  /** Whether the drafts were last opened from the list. */
  shouldHighlightActive?: boolean;
}

/** Opens the list of drafts. */
export function DraftsButton({ draftsCount, shouldHighlightActive }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getRowStyles(theme);
  // On a phone the drafts don't stay beside the list, so nothing is highlighted there, whatever
  // the parent passes.
  const isActive = useIsTablet() && shouldHighlightActive;
  // `openDrafts` lives outside the component and so is the same function at each render.
  const press = usePreventDoubleTap(openDrafts);
  return (
    <Pressable
      role="button"
      aria-current={isActive}
      onPress={press}
      style={dimsOnPress([
        styles.container,
        styles.onHome,
        isActive && styles.activeItem,
        isActive && styles.activeOnHome,
      ])}
      testID="channel_list.drafts.button"
    >
      <GlimmarkIcon
        name="send-outline"
        size={24}
        color={isActive ? theme.sidebarText : changeOpacity(theme.sidebarText, 0.5)}
        style={styles.icon}
      />
      <Text numberOfLines={1} style={[textStyle.regular, styles.text, count.label, isActive && styles.textActive]}>
        {formatMessage({ id: t('drafts'), defaultMessage: 'Drafts' })}
      </Text>
      <View style={count.box}>
        <GlimmarkIcon name="pencil-outline" size={14} color={changeOpacity(theme.sidebarText, 0.56)} />
        <Text style={[count.text, { color: changeOpacity(theme.sidebarText, 0.64) }]}>{draftsCount}</Text>
      </View>
    </Pressable>
  );
}

/**
 * The event goes out before the switch begins. `DRAFT` is also the value with which
 * `CategoriesList` compares the last opened entry, so the two must stay the same.
 */
function openDrafts() {
  DeviceEvents.emit(Events.ACTIVE_SCREEN, DRAFT);
  return switchToGlobalDrafts();
}

/**
 * `label` stands after the shared text style in the list of styles, so its `flex` and alignment
 * win. It takes the free width and leaves the box with the count at the end.
 */
const count = StyleSheet.create({
  label: { flex: 1, textAlign: 'left' },
  box: { alignItems: 'center', flexDirection: 'row', gap: 4 },
  text: typography('Body', 75, 'SemiBold'),
});
