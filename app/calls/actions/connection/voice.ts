import { openMicrophone, releaseStream } from '@platform/calls/streams';
import type { RTCPeer } from '@/calls/actions/rtc/peer';
import { logError } from '@/utils/log';

interface Line {
  /** None before the plugin has acknowledged the join, and none after the end. */
  getPeer(): Pick<RTCPeer, 'addTrack' | 'replaceTrack'> | undefined;
  /** Whether what `announce` says would reach the server now. */
  isOpen(): boolean;
  announce(muted: boolean): void;
}

interface Microphone {
  stream: MediaStream;
  track: MediaStreamTrack;
}

/** The user's own voice in a call. It begins muted, and is only ever let out together with the word that it is. */
export class Voice {
  readonly #line: Line;
  #microphone?: Microphone;
  #opening?: Promise<void>;
  #adding?: Promise<void>;
  /** The id under which the peer knows the track, once it has been added. */
  #sentTrackId?: string;
  /** What was asked for last. */
  #wantsToSpeak = false;
  #isClosed = false;

  constructor(line: Line) {
    this.#line = line;
  }

  get isMuted() {
    return !this.#microphone?.track.enabled;
  }

  /** Gets hold of the microphone. Never fails: without one, the call goes on for listening. */
  async initialize() {
    if (this.#isClosed || this.#microphone?.track.readyState === 'live') return;
    this.#opening ??= this.#open().finally(() => {
      this.#opening = undefined;
    });
    await this.#opening;
  }

  mute() {
    this.#wantsToSpeak = false;
    const peer = this.#line.getPeer();
    if (!this.#microphone || !peer) return;
    this.#microphone.track.enabled = false;
    this.#line.announce(true);
    this.#sendNothing();
  }

  /** Never fails. Where it doesn't get through the voice stays muted, and the next call tries again. */
  async unmute() {
    if (!this.#line.getPeer() || !(this.#microphone || this.#opening)) return;
    this.#wantsToSpeak = true;
    try {
      await this.initialize();
      await this.#add();
      if (this.#wantsToSpeak && this.#line.isOpen()) this.#speak();
      else if (this.isMuted) this.#sendNothing();
    } catch (error) {
      if (!this.#isClosed) logError('calls: from RTCPeer, error on unmute:', error);
    }
  }

  /** Gives the microphone back, also one that is only granted later. */
  close() {
    this.#isClosed = true;
    if (this.#microphone) releaseStream(this.#microphone.stream);
    this.#microphone = undefined;
  }

  async #open() {
    try {
      const stream = await openMicrophone();
      const [track] = stream.getAudioTracks();
      if (this.#isClosed || !track) return releaseStream(stream);
      track.enabled = false;
      // An unplugged headset or another app can take the microphone away. The next `unmute` asks for it again.
      track.onended = () => this.mute();
      this.#microphone = { stream, track };
    } catch (error) {
      logError('calls: unable to get media device:', error);
    }
  }

  /** May wait some seconds for the server's lock. */
  async #add() {
    const peer = this.#line.getPeer();
    if (this.#sentTrackId || !peer || !this.#microphone) return;
    const { stream, track } = this.#microphone;
    this.#adding ??= peer
      .addTrack(track, stream)
      .then(() => {
        this.#sentTrackId = track.id;
      })
      .finally(() => {
        this.#adding = undefined;
      });
    await this.#adding;
  }

  #speak() {
    const track = this.#microphone?.track;
    if (!this.#sentTrackId || track?.readyState !== 'live') return;
    this.#line.getPeer()?.replaceTrack(this.#sentTrackId, track);
    this.#sentTrackId = track.id;
    track.enabled = true;
    this.#line.announce(false);
  }

  /** A disabled track would go on sending silence. */
  #sendNothing() {
    if (this.#sentTrackId) this.#line.getPeer()?.replaceTrack(this.#sentTrackId, null);
  }
}
