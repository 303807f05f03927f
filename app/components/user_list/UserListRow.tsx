/*
 * Draws one user of a `UserListView` with a check mark, or with a role in manage mode, at the
 * right. The row keeps no state of its own: selection and room for more users come in as props,
 * and presses go back through the two handlers together with the user. `Role` and `Mark` are
 * alternatives, chosen by `manageMode` alone.
 */
import { memo, useRef } from 'react';
import { View, type ViewInstance } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { LongPressTutorial } from '@/components/tutorial/LongPressTutorial';
import { UserItemView } from '@/components/user/UserItemView';
import type { UserRowSettings } from '@/components/user/user_row_settings';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import type { ListedUser } from './user_sections';

interface Props extends UserRowSettings {
  user: ListedUser;
  currentUserId: string;
  /** Whether to show the tutorial about the long press, which only the first row does. */
  highlight: boolean;
  /** Whether to show the user's role instead of a check mark. */
  manageMode: boolean;
  showManageMode?: boolean;
  /**
   * Whether a press could still select the user. `UserListView` also sets it in manage mode, which
   * keeps those rows from being paled. With `maxSelected` 2 and two users selected, a third gets
   * `disabled` true and `selectable` false, so it is pale and its circle is hidden, while the two
   * selected ones look as before.
   */
  selectable: boolean;
  selected: boolean;
  /** Only makes the row paler. It can still be pressed. */
  disabled: boolean;
  /**
   * Both handlers must stay the same functions between renders, or `memo` would compare them as
   * changed and render each row again.
   */
  onPress: (user: ListedUser) => void;
  onLongPress: (user: ListedUser) => void;
  tutorialWatched?: boolean;
  includeMargin?: boolean;
  testID?: string;
}

/** Memoized, because a list may contain thousands of rows. */
export const UserListRow = memo(function UserListRow(props: Props) {
  const { highlight, manageMode, selectable, selected, disabled, onPress, onLongPress, tutorialWatched } = props;
  // `settings` still contains props such as `disabled` and `highlight`. What is written after its
  // spread below wins, so `disabled` reaches the item only in its narrower form.
  const { user, includeMargin, testID, ...settings } = props;
  // Is attached to the item only if `highlight` is set, because the tutorial needs the view of
  // that row to point at.
  const row = useRef<ViewInstance>(null);
  return (
    <>
      <UserItemView
        {...settings}
        checked={manageMode ? undefined : selected}
        disabled={disabled && !selectable && !selected}
        includeMargin={includeMargin}
        onUserLongPress={() => onLongPress(user)}
        onUserPress={() => onPress(user)}
        padding={20}
        rightDecorator={manageMode ? <Role {...props} /> : <Mark selectable={selectable} selected={selected} />}
        showBadges
        testID={testID}
        user={user}
        {...(highlight && { viewRef: row })}
      />
      {highlight && !tutorialWatched && <LongPressTutorial row={row} />}
    </>
  );
});

function Role({ user, currentUserId, showManageMode = false }: Props) {
  const styles = getStyleSheet(useTheme());
  // Users don't see a role on their own row, even when roles are shown.
  if (!showManageMode || user.id === currentUserId) return null;
  return (
    <View style={styles.role}>
      <FormattedText {...(user.scheme_admin ? ADMIN : MEMBER)} style={styles.roleText} />
      <GlimmarkIcon name="chevron-down" size={18} style={styles.roleGlyph} />
    </View>
  );
}

const ADMIN = { id: t('mobile.manage_members.admin'), defaultMessage: 'Admin' };
const MEMBER = { id: t('mobile.manage_members.member'), defaultMessage: 'Member' };

function Mark({ selectable, selected }: Pick<Props, 'selectable' | 'selected'>) {
  const styles = getStyleSheet(useTheme());
  const name = selected ? 'check-circle' : 'circle-outline';
  // `selected` is checked first, so a selected user keeps a visible mark when there is no room
  // left. The result may be `false`, which React Native ignores in a style array.
  const look = selected ? styles.marked : !selectable && styles.unseen;
  return <GlimmarkIcon name={name} size={28} style={[styles.mark, look]} />;
}

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => {
  const grey = changeOpacity(centerChannelColor, 0.64);
  return {
    role: { alignItems: 'center', flexDirection: 'row', marginLeft: 12 },
    roleText: { ...typography('Body', 100, 'Regular'), color: grey },
    roleGlyph: { color: grey },
    mark: { color: changeOpacity(centerChannelColor, 0.32), marginLeft: 12 },
    marked: { color: buttonBg },
    unseen: { opacity: 0 }, // keeps its place, or the list would move under the finger
  };
});
