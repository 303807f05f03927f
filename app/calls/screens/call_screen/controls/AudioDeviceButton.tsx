/*
 * Draws the button for the sound output and builds the menu that it opens. Button and rows take
 * glyph and label from one lookup, so a device looks the same in both. A choice isn't stored here:
 * it goes to the audio action, and the button changes when new `audioDeviceInfo` arrives through
 * the props.
 */
import { useIntl } from 'react-intl';
import { setPreferredAudioRoute } from '@/calls/actions/audio';
import { AudioDevice, type AudioDeviceInfo } from '@/calls/utils/records';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { isTablet } from '@/utils/device';
import { type MenuRow, openMenu } from './open_menu';
import { RoundButton } from './RoundButton';

interface Props {
  audioDeviceInfo: AudioDeviceInfo;
  speakerphoneOn: boolean;
  isLandscape: boolean;
}

const TITLE = { id: t('mobile.calls_audio_device'), defaultMessage: 'Select audio device' };
/**
 * Sets the order of the rows, whatever the order of the available devices. A device that isn't
 * listed here isn't offered.
 */
const ORDER = [AudioDevice.Earpiece, AudioDevice.Speakerphone, AudioDevice.Bluetooth, AudioDevice.WiredHeadset];

/** Shows where the sound comes out, and opens a menu to change it. The icon follows once the device has switched. */
export function AudioDeviceButton({ audioDeviceInfo, speakerphoneOn, isLandscape }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const { availableAudioDeviceList, selectedAudioDevice } = audioDeviceInfo;
  const rowOf = (device: AudioDevice): MenuRow => ({
    ...lookOf(device),
    isChosen: device === selectedAudioDevice,
    // Neither promise is awaited, so the sheet is dismissed without waiting for the route to
    // change.
    onPress() {
      void setPreferredAudioRoute(device);
      void dismissBottomSheet();
    },
  });
  // `|| undefined` means that `isOn` is either true or not given, but not false. The rows are
  // built at the press, from the props of the latest render.
  return (
    <RoundButton
      {...lookOf(selectedAudioDevice)}
      isLandscape={isLandscape}
      isOn={speakerphoneOn || undefined}
      onPress={() => openMenu(intl, theme, { title: TITLE, rows: offered(availableAudioDeviceList).map(rowOf) })}
    />
  );
}

/** Returns the choices of the menu. A wired headset takes the place of the earpiece. */
function offered(available: readonly AudioDevice[]) {
  // With earpiece, speakerphone and wired headset available, this gives speakerphone and headset;
  // without the headset, earpiece and speakerphone.
  const hasHeadset = available.includes(AudioDevice.WiredHeadset);
  return ORDER.filter((device) => available.includes(device) && !(hasHeadset && device === AudioDevice.Earpiece));
}

function lookOf(device: AudioDevice): Pick<MenuRow, 'glyph' | 'label'> {
  switch (device) {
    case AudioDevice.Earpiece:
      // The earpiece stands for the device itself, so its name and glyph depend on the kind of
      // device.
      return isTablet()
        ? { glyph: 'tablet', label: { id: t('mobile.calls_tablet'), defaultMessage: 'Tablet' } }
        : { glyph: 'cellphone', label: { id: t('mobile.calls_phone'), defaultMessage: 'Phone' } };
    case AudioDevice.Bluetooth:
      return { glyph: 'bluetooth', label: { id: t('mobile.calls_bluetooth'), defaultMessage: 'Bluetooth' } };
    case AudioDevice.WiredHeadset:
      return { glyph: 'headphones', label: { id: t('mobile.calls_headset'), defaultMessage: 'Headset' } };
    // Takes the speakerphone and also a value without a case above, so there is a glyph and a
    // label for it too.
    default:
      return { glyph: 'volume-high', label: { id: t('mobile.calls_speaker'), defaultMessage: 'Speaker' } };
  }
}
