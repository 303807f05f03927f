/*
 * Lists the users behind one emoji and, without waiting for the answer, requests their records
 * from the server.
 */
import { useEffect } from 'react';
import { fetchUsersByIds } from '@/actions/remote/user';
import { UsersByIdList } from '@/components/user_list/UsersByIdList';
import { Screens } from '@/constants';
import { useServerUrl } from '@/hooks/server_context';

interface Props {
  userIds: readonly string[];
  channelId: string;
  location: string;
}

export function ReactorsList(props: Props) {
  const serverUrl = useServerUrl();
  const { userIds } = props;
  // Runs again when the ids change, so someone who reacts while the sheet is open is fetched too.
  useEffect(() => {
    void fetchUsersByIds(serverUrl, [...userIds]);
  }, [serverUrl, userIds]);
  return <UsersByIdList {...props} bottomSheetId={Screens.REACTIONS} showsUnknown />;
}
