import type { ComponentProps } from 'react';
import { StyleSheet, View } from 'react-native';
import { Badge } from '@/components/Badge';
import { ChannelItemView } from '@/components/channel/ChannelItemView';
import { TeamIcon } from '@/components/team/TeamIcon';
import type { ApiChannel } from '@/types/channel';
import { emptyFunction } from '@/utils/general';
import { OnSidebar, States } from './States';

const LONG = 'Everything about ropes, knots, splices and the people who are fond of them';

type RowProps = Partial<ComponentProps<typeof ChannelItemView>>;

const channel = (name: string, values: Partial<ApiChannel> = {}): ApiChannel => ({
  id: name,
  create_at: 1,
  update_at: 1,
  delete_at: 0,
  team_id: '',
  type: 'O',
  display_name: name,
  name,
  header: '',
  purpose: '',
  last_post_at: 0,
  total_msg_count: 0,
  creator_id: '',
  ...values,
});

const rows: [ApiChannel, RowProps][] = [
  [channel('Town Square'), {}],
  [channel('Harbour', { type: 'P' }), { isUnread: true, mentionsCount: 3 }],
  [channel(LONG), { hasCall: true, isUnread: true, mentionsCount: 99 }],
  [channel('Fog horn'), { isMuted: true, mentionsCount: 1 }],
  [channel('Cargo'), { hasDraft: true, isActive: true }],
  [channel('Slipway'), { hasUnsent: true }],
  [channel('Otto, Gita, Ann, Bo', { type: 'G' }), { membersCount: 5 }],
  [channel('Old pier', { delete_at: 1 }), { teamDisplayName: 'Harbour' }],
  [channel('Ferries', { shared: true }), { showChannelName: true }],
];

const listOf = (common: RowProps) =>
  rows.map(([item, props]) => (
    <ChannelItemView key={item.id} channel={item} currentUserId="" onPress={emptyFunction} {...common} {...props} />
  ));

export const ChannelItemPreview = () => (
  <States
    of={() => ({
      'on the home screen': <OnSidebar>{listOf({ isOnHome: true })}</OnSidebar>,
      'on the centre’s colour': <View>{listOf({ isOnCenterBg: true })}</View>,
    })}
  />
);

export const BadgePreview = () => (
  <States
    of={({ sidebarBg }) => ({
      'dot, one, many, small': (
        <OnSidebar>
          <View style={styles.row}>
            {[-1, 1, 99].map((value) => (
              <Badge key={value} borderColor={sidebarBg} style={styles.badge} value={value} />
            ))}
            <Badge borderColor={sidebarBg} style={styles.badge} type="Small" value={7} />
          </View>
        </OnSidebar>
      ),
    })}
  />
);

export const TeamIconPreview = () => (
  <States
    of={() => ({
      'without a picture': (
        <OnSidebar>
          <View style={styles.icon}>
            <TeamIcon displayName="Harbour" id="" />
          </View>
        </OnSidebar>
      ),
    })}
  />
);

const styles = StyleSheet.create({
  badge: { alignSelf: 'center', left: 0, position: 'relative', top: 0 },
  icon: { height: 48, margin: 8, width: 48 },
  row: { flexDirection: 'row', gap: 8, padding: 8 },
});
