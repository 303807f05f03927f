import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { OptionBox } from '@/components/option/OptionBox';
import { OptionItem, type OptionItemProps } from '@/components/option/OptionItem';
import { RadioItem } from '@/components/option/RadioItem';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { SettingOption } from '@/components/setting/SettingOption';
import { SettingSeparator } from '@/components/setting/SettingSeparator';
import { SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { t } from '@/i18n/messages';
import { emptyFunction } from '@/utils/general';
import { States } from './States';

const LONG = 'An option with so much to say that no phone has room for all of it';

export const OptionItemPreview = () => (
  <States
    of={() => ({
      'leads further': <OptionItem action={emptyFunction} icon="bell-outline" info="3" label="Alerts" type="arrow" />,
      'long, with a description': (
        <OptionItem
          action={emptyFunction}
          description={LONG}
          icon="pin-outline"
          info="Some of them"
          label={LONG}
          type="arrow"
        />
      ),
      chosen: <OptionItem action={emptyFunction} label="East quay" selected type="select" />,
      'as a radio button': <OptionItem action={emptyFunction} label="East quay" selected type="radio" />,
      'as a switch': <Toggled icon="bell-off-outline" label="Mute the fog horn" />,
      'that can be removed': (
        <OptionItem action={emptyFunction} label="Pier 7" onRemove={emptyFunction} type="remove" />
      ),
      destructive: (
        <OptionItem action={emptyFunction} destructive icon="trash-can-outline" label="Sink the ship" type="default" />
      ),
    })}
  />
);

function Toggled(props: Pick<OptionItemProps, 'icon' | 'label'>) {
  const [selected, setSelected] = useState(true);
  return <OptionItem {...props} action={setSelected} selected={selected} type="toggle" />;
}

export const OptionBoxPreview = () => (
  <States
    of={() => ({
      'side by side': (
        <View style={styles.boxes}>
          <OptionBox activeText="Favorited" iconName="star-outline" onPress={emptyFunction} text="Favorite" />
          <OptionBox iconName="bell-off-outline" isActive onPress={emptyFunction} text="Muted" />
          <OptionBox iconName="account-plus-outline" onPress={emptyFunction} text="Add everybody" />
          <OptionBox iconName="trash-can-outline" isDestructive onPress={emptyFunction} text="Leave" />
        </View>
      ),
    })}
  />
);

export const SlideUpPanelItemPreview = () => (
  <States
    of={() => ({
      'with glyphs': (
        <SlideUpPanelItem leftIcon="pencil-outline" onPress={emptyFunction} rightIcon="check" text="Edit" />
      ),
      'long and destructive': (
        <SlideUpPanelItem destructive leftIcon="trash-can-outline" onPress={emptyFunction} text={LONG} />
      ),
    })}
  />
);

export const SettingBlockPreview = () => (
  <States
    of={() => ({
      'with its options': (
        <SettingBlock footerText={FOOTER} headerText={HEADER}>
          <SettingOption action={emptyFunction} label="Light" selected type="select" />
          <SettingSeparator />
          <SettingOption action={emptyFunction} description={LONG} label="Dark" type="select" />
          <SettingSeparator isGroupSeparator />
        </SettingBlock>
      ),
    })}
  />
);

const HEADER = { id: t('component_library.heading'), defaultMessage: 'Beacons' };
const FOOTER = { id: t('component_library.footer'), defaultMessage: 'They are lit from dusk to dawn.' };

export const RadioItemPreview = () => (
  <States
    of={() => ({
      'off, on and checked': (
        <View style={styles.boxes}>
          <RadioItem selected={false} />
          <RadioItem selected />
          <RadioItem checkedBody selected />
        </View>
      ),
    })}
  />
);

const styles = StyleSheet.create({ boxes: { flexDirection: 'row', gap: 8 } });
