import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AutoCompleteSelector } from '@/components/form/AutoCompleteSelector';
import { BoolSetting } from '@/components/form/BoolSetting';
import { FloatingTextInput } from '@/components/form/FloatingTextInput';
import { TextSetting } from '@/components/form/TextSetting';
import { SearchBar } from '@/components/search/SearchBar';
import { emptyFunction } from '@/utils/general';
import { toOption } from './property_pickers';
import { States } from './States';

const LONG = 'A label that is longer than a phone is wide, as some translations of short English words are';
const HELP = 'Shown to everybody on the quay.';
const ERROR = 'This field is required.';

export const SearchBarPreview = () => (
  <States
    of={() => ({
      empty: <SearchBar />,
      'with a text': <SearchBar defaultValue="harbour" showLoading={false} />,
    })}
  />
);

export const FloatingTextInputPreview = () => (
  <States
    of={(theme) => ({
      empty: <FloatingTextInput label="Email or Username" theme={theme} />,
      filled: <FloatingTextInput defaultValue="ann.archer" label="Email or Username" theme={theme} />,
      'with an error': <FloatingTextInput defaultValue="x" error="Enter a valid name." label="Name" theme={theme} />,
      'with a long label': <FloatingTextInput label={LONG} theme={theme} />,
      'that can’t be changed': (
        <FloatingTextInput defaultValue="Harbour" editable={false} label="Display name" theme={theme} />
      ),
      'of several lines': (
        <View style={styles.field}>
          <FloatingTextInput defaultValue={LONG} label="Purpose" multiline theme={theme} />
        </View>
      ),
    })}
  />
);

export const TextSettingPreview = () => (
  <States
    of={() => ({
      required: <TypedText initial="Pier 7" label="Berth" />,
      'optional, with help': <TypedText helpText={HELP} label="Cargo" optional placeholder="Tea, silk …" />,
      'with an error': <TypedText errorText={ERROR} label={LONG} />,
      disabled: <TypedText disabled disabledText="The harbour is closed." initial="Pier 7" label="Berth" />,
      'of several lines': <TypedText initial={LONG} label="Log" multiline optional />,
    })}
  />
);

export const BoolSettingPreview = () => (
  <States
    of={() => ({
      'on, with help': <Toggled helpText={HELP} initial label="Lights" placeholder="Lit at night" />,
      'off and disabled': <Toggled disabled label="Fog horn" optional placeholder="Sounds in fog" />,
    })}
  />
);

export const AutoCompleteSelectorPreview = () => (
  <States
    of={() => ({
      empty: <AutoCompleteSelector label="Quay" onSelected={emptyFunction} options={QUAYS} />,
      chosen: <AutoCompleteSelector label="Quay" onSelected={emptyFunction} options={QUAYS} selected="East" />,
      'several, with an error': (
        <AutoCompleteSelector
          errorText={ERROR}
          isMultiselect
          label="Quays"
          onSelected={emptyFunction}
          options={QUAYS}
          selected={['North', 'East']}
        />
      ),
      'a user': <AutoCompleteSelector dataSource="users" label="Pilot" onSelected={emptyFunction} optional />,
      'a channel, disabled': (
        <AutoCompleteSelector dataSource="channels" disabled label="Channel" onSelected={emptyFunction} optional />
      ),
    })}
  />
);

const QUAYS = ['North', 'East', 'South', 'West'].map(toOption);

function TypedText({
  initial = '',
  ...props
}: Omit<Parameters<typeof TextSetting>[0], 'value' | 'onChange'> & { initial?: string }) {
  const [value, setValue] = useState(initial);
  return <TextSetting {...props} onChange={setValue} value={value} />;
}

function Toggled({
  initial = false,
  ...props
}: Omit<Parameters<typeof BoolSetting>[0], 'value' | 'onChange'> & { initial?: boolean }) {
  const [value, setValue] = useState(initial);
  return <BoolSetting {...props} onChange={setValue} value={value} />;
}

const styles = StyleSheet.create({ field: { paddingTop: 8 } });
