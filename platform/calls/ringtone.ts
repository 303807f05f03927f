import { pauseLast } from '@platform/media/audio_focus';
import { playWhenAllowed } from './play';
import { ringtoneFile } from './ringtone_sounds';

let ringing: AbortController | undefined;

/**
 * Rings until `stopRingtone`, in place of what rings now. Where the browser allows no sound yet, it begins at the next
 * touch.
 *
 * @param name "calls_calm", "calls_dynamic", "calls_urgent" or "calls_cheerful"; any other sounds like the first.
 * @param vibration Milliseconds of rest and of vibration in turn, a rest first.
 */
export function startRingtone(name: string, vibration: readonly number[] = []) {
  stopRingtone();
  pauseLast();
  ringing = new AbortController();
  const address = URL.createObjectURL(ringtoneFile(name));
  const player = new Audio(address);
  player.loop = true;
  // `navigator.vibrate` expects a vibration first, while `vibration` begins with a rest.
  playWhenAllowed(player, ringing.signal, () => vibrate([0, ...vibration]));

  ringing.signal.addEventListener('abort', () => {
    if (!player.paused) vibrate([]);
    // A player that is only paused stays among the system's media controls, which could start it again.
    player.removeAttribute('src');
    player.load();
    URL.revokeObjectURL(address);
  });
}

export function stopRingtone() {
  ringing?.abort();
  ringing = undefined;
}

function vibrate(pattern: number[]) {
  if ('vibrate' in navigator) navigator.vibrate(pattern);
}
