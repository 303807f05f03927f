import { type CSSProperties, type KeyboardEvent, useEffect, useRef } from 'react';

const MINUTE = 60_000;

interface Props {
  value: Date;
  mode: 'date' | 'time';
  /** Called once the field is left, or something was picked: with the instant, or with none if it is unchanged. */
  onChange: (picked?: Date) => void;
  minimumDate?: Date;
  /** In minutes. */
  minuteInterval?: number;
  /** Minutes east of Greenwich of the zone in which the field shows the instant. The device's without it. */
  timeZoneOffsetInMinutes?: number;
  textColor?: string;
  testID?: string;
}

/** The browser's own field, opened at once. It is the browser that chooses between 12 and 24 hours. */
export function DateTimePicker(props: Props) {
  const { value, mode, onChange, minimumDate, minuteInterval = 1, textColor, testID } = props;
  const field = useRef<HTMLInputElement>(null);
  const isTyped = useRef(false);
  const offset = (props.timeZoneOffsetInMinutes ?? -value.getTimezoneOffset()) * MINUTE;
  const shown = textOf(value, offset);

  useEffect(() => {
    field.current?.focus();
    try {
      field.current?.showPicker();
    } catch {
      // Only a fresh press opens it; the field can be filled in by hand.
    }
  }, []);

  const report = () => {
    const text = field.current?.value;
    const isNew = text && text !== shown[mode];
    onChange(isNew ? instantOf({ ...shown, [mode]: text }, offset) : undefined);
  };
  const onKeyDown = ({ key }: KeyboardEvent) => {
    if (key === 'Enter') report();
    isTyped.current = key !== 'Enter';
  };
  return (
    <input
      ref={field}
      type={mode}
      aria-label={mode === 'date' ? 'Date' : 'Time'}
      data-testid={testID}
      defaultValue={shown[mode]}
      min={mode === 'date' && minimumDate ? textOf(minimumDate, offset).date : undefined}
      step={mode === 'time' ? minuteInterval * 60 : undefined}
      style={{ ...look, color: textColor }}
      onKeyDown={onKeyDown}
      // While one types, each digit is a change.
      onChange={() => isTyped.current || report()}
      onBlur={report}
    />
  );
}

function textOf(instant: Date, offset: number) {
  const [date = '', time = ''] = new Date(instant.getTime() + offset).toISOString().split('T');
  return { date, time: time.slice(0, 5) };
}

const instantOf = ({ date, time }: { date: string; time: string }, offset: number) =>
  new Date(Date.parse(`${date}T${time}Z`) - offset);

const look: CSSProperties = { background: 'none', border: 'none', font: '16px system-ui', minHeight: 44, padding: 8 };
