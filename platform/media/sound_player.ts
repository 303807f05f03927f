import { mediaAddress } from './media_address';
import { failureOf, loadAgain, placeOf, startPlaying } from './use_playback';

/** Hears of the sound that was started last. Times are in seconds. */
interface Listener {
  onTime(seconds: number): void;
  /** Infinity for a recording that doesn't tell its length. */
  onLength(seconds: number): void;
  /** So much has come that it will play without a stop. */
  onLoaded(): void;
  /** It was paused, also by another player, a call, a lock or the system. Or the browser refuses to play. */
  onPaused(): void;
  onEnd(): void;
  /** It can't be played. */
  onError(error: string): void;
}

interface Start {
  /** The place where it begins, in seconds. */
  at: number;
  /** Whether it is known that it can be played. If it doesn't load then, the line is the reason. */
  isSound: boolean;
}

/** Milliseconds after which a sound whose line was cut is loaded again. */
const RETRY_MS = 5000;

/**
 * Plays one sound at a time and draws nothing. After a lost connection it goes on at its place, unless something has
 * paused it meanwhile. One element serves all sounds, since Safari lets it play by itself only after a press.
 */
export class SoundPlayer {
  readonly #audio = new Audio();
  readonly #on: Listener;
  #uri = '';
  #at = 0;
  #isSound = false;
  #isWanted = false;
  #retry?: ReturnType<typeof setTimeout>;

  constructor(on: Listener) {
    const audio = this.#audio;
    this.#on = on;
    const listeners = {
      timeupdate: () => {
        this.#at = placeOf(audio, this.#at);
        on.onTime(this.#at);
      },
      durationchange: () => audio.duration && on.onLength(audio.duration),
      loadedmetadata: () => {
        this.#isSound = true;
      },
      canplaythrough: () => on.onLoaded(),
      play: () => this.#isWanted || audio.pause(), // a key on a headset has started it
      pause: () => audio.paused && !audio.ended && this.#notePause(),
      ended: () => {
        this.#isWanted = false;
        on.onEnd();
      },
      error: () => this.#noteError(),
    };
    for (const [name, listener] of Object.entries(listeners)) audio.addEventListener(name, listener);
  }

  /** Call it in a press. A sound that was only paused goes on where it is. */
  play(uri: string, { at, isSound }: Start) {
    const audio = this.#audio;
    clearTimeout(this.#retry);
    if (uri !== this.#uri || audio.error) {
      this.#uri = uri;
      this.#isSound = isSound;
      audio.src = mediaAddress(uri);
      this.seek(at);
    }
    this.#isWanted = true;
    startPlaying(audio, () => this.#notePause());
  }

  pause() {
    this.#audio.pause();
  }

  /** Also takes the sound away from the system's media controls, which could start it again. */
  stop() {
    clearTimeout(this.#retry);
    this.#uri = '';
    this.#isWanted = false;
    this.#audio.removeAttribute('src');
    this.#audio.load();
  }

  seek(seconds: number) {
    this.#at = seconds;
    this.#audio.currentTime = seconds;
  }

  #notePause() {
    this.#isWanted = false;
    this.#on.onPaused();
  }

  #noteError() {
    const { error } = this.#audio;
    if (!error) return; // it has been started again since
    if (!this.#isSound || error.code === MediaError.MEDIA_ERR_DECODE) return this.#on.onError(failureOf(this.#audio));
    // Firefox would play what it has loaded, and take that for the end. Loading sets the rate back.
    this.#audio.playbackRate = 0;
    this.#retry = setTimeout(() => this.#audio.paused || this.#loadAgain(), RETRY_MS);
  }

  #loadAgain() {
    loadAgain(this.#audio, () => this.#at);
    startPlaying(this.#audio, () => this.#notePause());
  }
}
