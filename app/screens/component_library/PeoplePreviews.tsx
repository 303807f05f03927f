import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fetchProfiles } from '@/actions/remote/user_list';
import { ProfilePicture } from '@/components/user/ProfilePicture';
import { UserAvatarsStack } from '@/components/user/UserAvatarsStack';
import { UserItem } from '@/components/user/UserItem';
import { SelectedUsers } from '@/components/user_list/SelectedUsers';
import { ServerUserList } from '@/components/user_list/ServerUserList';
import { Screens } from '@/constants';
import { observeCurrentUser } from '@/database/queries/user';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import type { ApiUser } from '@/types/user';
import { emptyFunction } from '@/utils/general';
import { States } from './States';
import { ann, bot, gone, guest, longName, people } from './sample_people';

export const ProfilePicturePreview = () => (
  <States
    of={() => ({
      oneself: <Myself />,
      'away, busy, offline and unknown': (
        <View style={styles.row}>
          {[guest, longName, gone, undefined].map((author) => (
            <ProfilePicture key={author?.id ?? ''} author={author} size={40} />
          ))}
        </View>
      ),
      'a glyph': <ProfilePicture author={bot} size={40} source="account-multiple-outline" />,
    })}
  />
);

const Myself = withObservables([], ({ database }) => ({ author: observeCurrentUser(database) }))(ProfilePicture);

export const UserItemPreview = () => (
  <States
    of={() => ({
      everybody: people.map((user) => <UserItem key={user.id} showBadges user={user} />),
      'to press, with a long name': <UserItem onUserPress={emptyFunction} showBadges size={32} user={longName} />,
      'that looks disabled': <UserItem disabled user={ann} />,
    })}
  />
);

export const UserAvatarsStackPreview = () => (
  <States
    of={() => ({
      'three and more': <UserAvatarsStack channelId="" location={Screens.COMPONENT_LIBRARY} users={people} />,
      two: <UserAvatarsStack channelId="" location={Screens.COMPONENT_LIBRARY} users={people.slice(0, 2)} />,
    })}
  />
);

export const SelectedUsersPreview = () => <States of={() => ({ 'some, and too many': <Picked /> })} />;

function Picked() {
  const [picked, setPicked] = useState(people);
  const [showToast, setShowToast] = useState(false);
  return (
    <SelectedUsers
      buttonIcon="forum-outline"
      buttonText="Start a conversation"
      onPress={() => setShowToast(true)}
      onRemove={(id) => setPicked(picked.filter((user) => user.id !== id))}
      selectedIds={Object.fromEntries(picked.map((user) => [user.id, user]))}
      setShowToast={setShowToast}
      showToast={showToast}
      teammateNameDisplay="full_name"
      toastIcon="check"
      toastMessage="It has been pressed"
    />
  );
}

export const UserListPreview = () => <States of={() => ({ 'who is on the server': <Everybody /> })} />;

function Everybody() {
  const serverUrl = useServerUrl();
  const [picked, setPicked] = useState<Readonly<Record<string, ApiUser | undefined>>>({});
  return (
    <View style={styles.list}>
      <ServerUserList
        createFilter={() => () => true}
        currentUserId=""
        fetchFunction={async (page) => (await fetchProfiles(serverUrl, { page })).users}
        handleSelectProfile={(user) => setPicked({ [user.id]: picked[user.id] ? undefined : user })}
        searchFunction={async () => []}
        selectedIds={picked}
        term=""
        tutorialWatched
      />
    </View>
  );
}

const styles = StyleSheet.create({ list: { height: 240 }, row: { flexDirection: 'row', gap: 8 } });
