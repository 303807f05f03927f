import { openMicrophone, releaseStream } from '@platform/calls/streams';
import type { RTCPeer } from '@/calls/actions/rtc/peer';
import { logError } from '@/utils/log';

interface Line {
  /** Returns undefined until the plugin has acknowledged the join, and again after the call. */
  getPeer(): Pick<RTCPeer, 'addTrack' | 'replaceTrack'> | undefined;
  /** Whether `announce` can reach the server now. */
  isOpen(): boolean;
  announce(muted: boolean): void;
}

interface Microphone {
  stream: MediaStream;
  track: MediaStreamTrack;
}

/** The user's voice in a call. It begins muted. Sound is only sent if the others are told that the user is unmuted. */
export class Voice {
  readonly #line: Line;
  #microphone?: Microphone;
  #opening?: Promise<void>;
  #adding?: Promise<void>;
  /** The id under which `RTCPeer` knows the microphone's track, once it was added. */
  #sentTrackId?: string;
  /** Whether `unmute` or `mute` was called last. */
  #wantsToSpeak = false;
  #isClosed = false;

  constructor(line: Line) {
    this.#line = line;
  }

  get isMuted() {
    return !this.#microphone?.track.enabled;
  }

  /** Opens the microphone. Never fails: without a microphone the user can still listen. */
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

  /**
   * Returns false if the microphone can't be opened. Then, or if the server can't be reached, the user stays muted, and
   * may call `unmute` again.
   */
  async unmute() {
    if (!this.#line.getPeer()) return true;
    this.#wantsToSpeak = true;
    try {
      await this.initialize();
      await this.#add();
      if (this.#wantsToSpeak && this.#line.isOpen()) this.#speak();
      else if (this.isMuted) this.#sendNothing();
    } catch (error) {
      if (!this.#isClosed) logError('calls: from RTCPeer, error on unmute:', error);
    }
    return this.#isClosed || this.#microphone?.track.readyState === 'live';
  }

  /** Releases the microphone, even if the user grants the permission only later. */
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
      // The track ends when a headset is unplugged or another app takes the microphone. `unmute` opens it again.
      track.onended = () => this.mute();
      this.#microphone = { stream, track };
    } catch (error) {
      logError('calls: unable to get media device:', error);
    }
  }

  /** Adds the microphone's track to the peer. This may take seconds, since `addTrack` waits for the server's lock. */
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

  /** Takes the track off the connection, because a disabled track would still send silence. */
  #sendNothing() {
    if (this.#sentTrackId) this.#line.getPeer()?.replaceTrack(this.#sentTrackId, null);
  }
}
