import { Listeners } from '@platform/device/listeners';
import { pauseLast } from '@platform/media/audio_focus';
import { type AudioOutputs, type AudioRoute, findAudioOutputs, sortOutputs } from './audio_outputs';
import { playWhenAllowed } from './play';

export interface AudioDevices {
  availableAudioDeviceList: AudioRoute[];
  selectedAudioDevice: AudioRoute;
}

/** Plays the voices of the call that the device is in, through the output that the person has chosen. */
class InCallAudioManager {
  readonly #listeners = new Listeners<AudioDevices>();
  readonly #players = new Map<MediaStream, HTMLAudioElement>();
  #call?: AbortController;
  #outputs?: AudioOutputs;
  #chosen?: AudioRoute;

  /**
   * Begins a call's sound. Listeners of `onAudioDeviceChanged` get the outputs soon after, and again at each change
   * until `stop`.
   */
  start() {
    this.stop();
    pauseLast();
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

  /** Ends the call's sound, and drops every stream that `play` was given. */
  stop() {
    this.#call?.abort();
    for (const stream of this.#players.keys()) this.drop(stream);
    this.#call = undefined;
    this.#outputs = undefined;
    this.#chosen = undefined;
  }

  /** Plays a remote stream until `drop` or `stop`. Does nothing for a stream without sound. */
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

  /** Ignores a route that isn't available. When the chosen output goes away, the system's own choice takes over. */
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
    // If the browser refuses the output, the sound goes on through the present one.
    if ('setSinkId' in player) player.setSinkId(deviceId).catch(() => {});
  }
}

export const InCallAudio = new InCallAudioManager();
