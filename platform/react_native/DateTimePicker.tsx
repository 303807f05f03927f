import { TZDateMini, tzOffset } from '@date-fns/tz';
import { platformText } from '@platform/text/texts';
import { knownTimeZone } from '@platform/text/time_zone';
import { type CSSProperties, type KeyboardEvent, useEffect, useRef } from 'react';

const MINUTE = 60_000;

interface Props {
  value: Date;
  mode: 'date' | 'time';
  /**
   * Called whenever something is picked and, with `isDone`, at Enter and when the field is left. Until then the person
   * may still be choosing: an iPhone's wheels report each stop. `picked` is missing if the value is unchanged.
   */
  onChange: (picked: Date | undefined, field: { isDone: boolean }) => void;
  minimumDate?: Date;
  /** In minutes. */
  minuteInterval?: number;
  /** The time zone in which the field shows and reads the instant. By default the device's. */
  timeZone?: string;
  textColor?: string;
  testID?: string;
}

/** The browser's own field, whose picker opens at once. The browser chooses between 12 and 24 hours. */
export function DateTimePicker(props: Props) {
  const { value, mode, onChange, minimumDate, minuteInterval = 1, textColor, testID } = props;
  const field = useRef<HTMLInputElement>(null);
  const isTyped = useRef(false);
  const zone = knownTimeZone(props.timeZone);
  const shown = textOf(value, zone);

  useEffect(() => {
    field.current?.focus();
    try {
      field.current?.showPicker();
    } catch {
      // Browsers open the picker only after a fresh press. Without it the field can be filled in by hand.
    }
  }, []);

  const report = (isDone: boolean) => {
    const text = field.current?.value;
    const isNew = text && text !== shown[mode];
    onChange(isNew ? instantOf({ ...shown, [mode]: text }, zone) : undefined, { isDone });
  };
  const onKeyDown = ({ key }: KeyboardEvent) => {
    if (key === 'Enter') report(true);
    isTyped.current = key !== 'Enter';
  };
  return (
    <input
      ref={field}
      type={mode}
      aria-label={platformText(`platform.${mode}`)}
      data-testid={testID}
      defaultValue={shown[mode]}
      min={mode === 'date' && minimumDate ? textOf(minimumDate, zone).date : undefined}
      step={mode === 'time' ? minuteInterval * 60 : undefined}
      style={{ ...look, color: textColor }}
      onKeyDown={onKeyDown}
      // Each typed digit is a change, so what is typed is reported at Enter or when the field is left.
      onChange={() => isTyped.current || report(false)}
      onBlur={() => report(true)}
    />
  );
}

function textOf(instant: Date, zone: string) {
  const [date = '', time = ''] = new Date(instant.getTime() + tzOffset(zone, instant) * MINUTE)
    .toISOString()
    .split('T');
  return { date, time: time.slice(0, 5) };
}

/** Uses the zone's offset on the picked day, which summer time may have changed. */
function instantOf({ date, time }: { date: string; time: string }, zone: string) {
  const [year = 0, month = 1, day = 1, hours = 0, minutes = 0] = `${date}-${time}`.split(/[-:]/).map(Number);
  return new Date(new TZDateMini(year, month - 1, day, hours, minutes, zone).getTime());
}

const look: CSSProperties = {
  background: 'none',
  border: 'none',
  font: '1rem OpenSans, system-ui',
  minHeight: 44,
  padding: 8,
};
