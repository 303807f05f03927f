// Decides where a call's sound comes out.
import { InCallAudio } from '@platform/calls/in_call_audio';
import { AudioDevice } from '@/calls/utils/records';
import { logDebug } from '@/utils/log';
import { setAudioDeviceInfo, setSpeakerPhone } from './current_call';

export const setPreferredAudioRoute = (device: AudioDevice) => InCallAudio.chooseAudioRoute(device);

/** Switches between the loudspeaker and the earpiece, where the browser offers one. */
export function setSpeakerphoneOn(on: boolean) {
  void setPreferredAudioRoute(on ? AudioDevice.Speakerphone : AudioDevice.Earpiece);
  setSpeakerPhone(on);
}

/**
 * Starts a call's sound, and returns the function that stops it. The sound begins on the loudspeaker unless a wired
 * headset is in use, and switches to a Bluetooth device the first time one appears. Later choices are left to the user.
 */
export function startCallAudio() {
  let hasChosenBluetooth = false;
  let hasBegun = false;
  const listening = InCallAudio.onAudioDeviceChanged((info) => {
    setAudioDeviceInfo(info);
    logDebug('calls: AudioDeviceChanged, info:', info);
    const isFirst = !hasBegun;
    hasBegun = true;
    if (!hasChosenBluetooth && info.availableAudioDeviceList.includes(AudioDevice.Bluetooth)) {
      hasChosenBluetooth = true;
      void setPreferredAudioRoute(AudioDevice.Bluetooth);
    } else if (isFirst && info.selectedAudioDevice !== AudioDevice.WiredHeadset) {
      void setPreferredAudioRoute(AudioDevice.Speakerphone);
    }
  });
  InCallAudio.start();
  return () => {
    listening.remove();
    InCallAudio.stop();
  };
}
