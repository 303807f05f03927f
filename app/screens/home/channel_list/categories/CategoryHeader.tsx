import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { toggleCollapseCategory } from '@/actions/local/category';
import { dimsOnPress } from '@/components/press_feedback';
import { Categories } from '@/constants';
import { HOME_PADDING } from '@/constants/view';
import type { CategoryModel } from '@/database/models/category';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { secureGetFromRecord } from '@/utils/values';

export const HEADER_HEIGHT = 44;

/** A press collapses or expands the category. */
export function CategoryHeader({ category }: { category: CategoryModel }) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  const { collapsed, displayName, muted, type } = category;
  const ownTitle = secureGetFromRecord(TITLES, type);
  const title = ownTitle ? formatMessage(ownTitle) : displayName;
  return (
    <View role="heading" aria-level={2}>
      <Pressable
        role="button"
        aria-expanded={!collapsed}
        onPress={() => toggleCollapseCategory(serverUrl, category.id)}
        style={dimsOnPress(styles.header)}
        testID={`category_header.${type}`}
      >
        <GlimmarkIcon
          name="chevron-down"
          size={20}
          style={[styles.chevron, collapsed && styles.turned, muted && styles.muted]}
        />
        <Text numberOfLines={1} style={[styles.title, muted && styles.muted]}>
          {title}
        </Text>
      </Pressable>
    </View>
  );
}

/** The heading of the unread section, which isn't a category. */
export function UnreadsHeader() {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  return (
    <View style={[styles.header, styles.withoutChevron]}>
      <Text role="heading" aria-level={2} numberOfLines={1} style={styles.title}>
        {formatMessage({ id: t('mobile.channel_list.unreads'), defaultMessage: 'Unreads' })}
      </Text>
    </View>
  );
}

const TITLES = {
  [Categories.CHANNELS_CATEGORY]: { id: t('channel_list.channels_category'), defaultMessage: 'Channels' },
  [Categories.DMS_CATEGORY]: { id: t('channel_list.dms_category'), defaultMessage: 'Direct messages' },
  [Categories.FAVORITES_CATEGORY]: { id: t('channel_list.favorites_category'), defaultMessage: 'Favorites' },
};

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarText }) => ({
  header: {
    ...HOME_PADDING,
    alignItems: 'flex-end',
    flexDirection: 'row',
    height: textSized(HEADER_HEIGHT),
    paddingBottom: 8,
    paddingLeft: HOME_PADDING.paddingLeft - 2,
  },
  chevron: {
    color: changeOpacity(sidebarText, 0.64),
    lineHeight: 16,
    marginRight: 6,
    transitionDuration: '100ms',
    transitionProperty: 'transform',
    transitionTimingFunction: 'linear',
  },
  turned: { transform: 'rotate(-90deg)' },
  title: {
    ...typography('Heading', 75),
    color: changeOpacity(sidebarText, 0.64),
    flexShrink: 1,
    textTransform: 'uppercase',
  },
  muted: { color: changeOpacity(sidebarText, 0.2) },
  withoutChevron: { paddingLeft: HOME_PADDING.paddingLeft },
}));
