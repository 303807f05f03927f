import { SettingOption } from '@/components/setting/SettingOption';
import { SettingSeparator } from '@/components/setting/SettingSeparator';

interface Props {
  label: string;
  description?: string;
  isOn: boolean;
  onChange: (isOn: boolean) => void;
}

export function SettingSwitch({ isOn, onChange, ...texts }: Props) {
  return (
    <>
      <SettingOption {...texts} action={onChange} selected={isOn} type="toggle" />
      <SettingSeparator />
    </>
  );
}
