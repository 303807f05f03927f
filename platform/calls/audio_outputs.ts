export type AudioRoute = 'SPEAKER_PHONE' | 'EARPIECE' | 'BLUETOOTH' | 'WIRED_HEADSET';

export interface AudioOutputs {
  /** The browser's device id for each route. An empty id stands for the output that the system chooses. */
  devices: Map<AudioRoute, string>;
  /** The route that sound takes while none is chosen. */
  systemRoute: AudioRoute;
}

/**
 * Browsers describe an output only by its name. The first pattern that matches counts, so "Bluetooth headset" isn't
 * taken for a wired one.
 */
const NAMES: [AudioRoute, RegExp][] = [
  ['BLUETOOTH', /bluetooth|airpods|hands-free/i],
  ['EARPIECE', /earpiece|receiver/i],
  ['WIRED_HEADSET', /headset|headphone/i],
];

/** The outputs that the browser can play through. The loudspeaker is always among them. */
export async function findAudioOutputs() {
  return sortOutputs(await listOutputs());
}

export function sortOutputs(outputs: Pick<MediaDeviceInfo, 'deviceId' | 'label'>[]): AudioOutputs {
  // Browsers list the system's own choice first.
  const systemRoute = routeOf(outputs[0]?.label ?? '');
  const devices = new Map<AudioRoute, string>([[systemRoute, '']]);
  for (const { deviceId, label } of outputs) {
    if (!devices.has(routeOf(label))) devices.set(routeOf(label), deviceId);
  }
  if (!devices.has('SPEAKER_PHONE')) devices.set('SPEAKER_PHONE', '');
  return { devices, systemRoute };
}

const routeOf = (label: string) => NAMES.find(([, name]) => name.test(label))?.[0] ?? 'SPEAKER_PHONE';

async function listOutputs() {
  try {
    const canChoose = 'setSinkId' in HTMLMediaElement.prototype;
    return canChoose
      ? (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === 'audiooutput')
      : [];
  } catch {
    return [];
  }
}
