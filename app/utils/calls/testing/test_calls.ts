import { type Call, DefaultCall } from '@/utils/calls/records';

/** Ann's call. A session is named after its user: "bob1" and "bob2" are bob's. */
export const callIn = (channelId: string, sessionIds: string[] = [], values: Partial<Call> = {}): Call => ({
  ...DefaultCall,
  id: `${channelId} call`,
  channelId,
  ownerId: 'ann',
  hostId: 'ann',
  sessions: Object.fromEntries(
    sessionIds.map((id) => [id, { sessionId: id, userId: id.replace(/\d+$/, ''), muted: true, raisedHand: 0 }]),
  ),
  ...values,
});
