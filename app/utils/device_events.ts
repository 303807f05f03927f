import { DeviceEventEmitter, type EmitterSubscription } from 'react-native';
import type { DeviceEventPayloads } from '@/constants/events';

type Name = keyof DeviceEventPayloads;
type Listener<Event extends Name> = (...payload: DeviceEventPayloads[Event]) => void;

/** `DeviceEventEmitter` with the payloads of `DeviceEventPayloads`. It reaches code that may not be imported. */
export const DeviceEvents: {
  emit<Event extends Name>(name: Event, ...payload: DeviceEventPayloads[Event]): void;
  addListener<Event extends Name>(name: Event, listener: Listener<Event>): EmitterSubscription;
} = DeviceEventEmitter;
