import { Fragment } from 'react';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { View } from 'react-native';
import type { OptionItemProps } from '@/components/option/OptionItem';
import { SettingOption } from '@/components/setting/SettingOption';
import { SettingSeparator } from '@/components/setting/SettingSeparator';

export interface Choice {
  value: string;
  label: MessageDescriptor;
  description?: MessageDescriptor;
}

interface Props extends Pick<OptionItemProps, 'icon' | 'iconColor'> {
  choices: readonly Choice[];
  /** If no choice has this value, none is selected. */
  selected: string | undefined;
  onSelect: (value: string) => void;
}

/** A group of rows, one of which is selected. */
export function SettingChoices({ choices, selected, onSelect, ...icon }: Props) {
  const { formatMessage } = useIntl();
  return (
    <View role="radiogroup">
      {choices.map(({ value, label, description }) => (
        <Fragment key={value}>
          <SettingOption
            {...icon}
            action={onSelect}
            description={description && formatMessage(description)}
            label={formatMessage(label)}
            selected={value === selected}
            type="select"
            value={value}
          />
          <SettingSeparator />
        </Fragment>
      ))}
    </View>
  );
}
