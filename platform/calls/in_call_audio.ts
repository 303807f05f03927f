import { Listeners } from '@platform/device/listeners';
import { type AudioOutputs, type AudioRoute, findAudioOutputs, sortOutputs } from './audio_outputs';
import { playWhenAllowed } from './play';

export interface AudioDevices {
  availableAudioDeviceList: AudioRoute[];
  selectedAudioDevice: AudioRoute;
}

/** The sound of the one call that the device is in: the voices of the others, and where they come out. */
class InCallAudioManager {
  readonly #listeners = new Listeners<AudioDevices>();
  readonly #players = new Map<MediaStream, HTMLAudioElement>();
  #call?: AbortController;
  #outputs?: AudioOutputs;
  #chosen?: AudioRoute;

  /** Listeners hear of the devices soon after, and of each change until `stop`. */
  start() {
    this.stop();
    this.#call = new AbortController();
    const { signal } = this.#call;
    const refresh = async () => {
      const outputs = await findAudioOutputs();
      if (signal.aborted) return;
      this.#outputs = outputs;
      this.#route();
    };
    globalThis.navigator?.mediaDevices?.addEventListener('devicechange', refresh, { signal });
    void refresh();
  }

  /** Silences and removes all that `play` was given. */
  stop() {
    this.#call?.abort();
    for (const stream of this.#players.keys()) this.drop(stream);
    this.#call = undefined;
    this.#outputs = undefined;
    this.#chosen = undefined;
  }

  /** Makes a remote stream heard until it is dropped or the call ends. Does nothing for one without sound. */
  play(stream: MediaStream) {
    const [track] = stream.getAudioTracks();
    if (!track || !this.#call) return;
    const { signal } = this.#call;
    const player = document.body.appendChild(new Audio());
    player.srcObject = stream;
    this.#players.set(stream, player);
    this.#direct(player);
    track.addEventListener('ended', () => this.drop(stream), { signal });
    playWhenAllowed(player, signal);
  }

  drop(stream: MediaStream) {
    const player = this.#players.get(stream);
    if (!player) return;
    player.srcObject = null;
    player.remove();
    this.#players.delete(stream);
  }

  onAudioDeviceChanged(listener: (devices: AudioDevices) => void) {
    return this.#listeners.add(listener);
  }

  /** A route that isn't on offer changes nothing. One that goes away gives way to the system's own choice. */
  async chooseAudioRoute(name: string) {
    const route = this.#devices().availableAudioDeviceList.find((offered) => offered === name);
    if (route && route !== this.#chosen) {
      this.#chosen = route;
      this.#route();
    }
    return this.#devices();
  }

  #devices(): AudioDevices {
    const { devices, systemRoute } = this.#outputs ?? sortOutputs([]);
    return {
      availableAudioDeviceList: [...devices.keys()],
      selectedAudioDevice: this.#chosen && devices.has(this.#chosen) ? this.#chosen : systemRoute,
    };
  }

  #route() {
    for (const player of this.#players.values()) this.#direct(player);
    this.#listeners.tell(this.#devices());
  }

  #direct(player: HTMLAudioElement) {
    const deviceId = this.#outputs?.devices.get(this.#devices().selectedAudioDevice) ?? '';
    // Where the browser refuses, the sound goes on where it is.
    if ('setSinkId' in player) player.setSinkId(deviceId).catch(() => {});
  }
}

export const InCallAudio = new InCallAudioManager();
