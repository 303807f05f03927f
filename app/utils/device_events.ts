import { DeviceEventEmitter, type EmitterSubscription } from 'react-native';
import type { DeviceEventPayloads } from '@/constants/events';

type Name = keyof DeviceEventPayloads;
type Listener<Event extends Name> = (...payload: DeviceEventPayloads[Event]) => void;

/** The device's event emitter, on which rooms tell each other what they can't call. Each event has its payload. */
export const DeviceEvents: {
  emit<Event extends Name>(name: Event, ...payload: DeviceEventPayloads[Event]): void;
  addListener<Event extends Name>(name: Event, listener: Listener<Event>): EmitterSubscription;
} = DeviceEventEmitter;
