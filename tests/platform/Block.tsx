import { useId, useRef, useState } from 'react';

/** Shows a later answer, such as an event. */
type Tell = (answer: unknown) => void;

export interface Block {
  title: string;
  /** What the buttons do, by their text. Each gets what was typed into the block's field. */
  actions: Record<string, (typed: string, tell: Tell) => unknown>;
}

/** Draws a block: its buttons, and the last answer in plain text. */
export function BlockView({ block: { title, actions } }: { block: Block }) {
  const [answer, setAnswer] = useState('');
  const field = useRef<HTMLInputElement>(null);
  const heading = useId();
  const tell: Tell = (value) => setAnswer(asText(value));

  const press = async (action: Block['actions'][string]) => {
    setAnswer('…');
    try {
      tell(await action(field.current?.value ?? '', tell));
    } catch (error) {
      tell(error);
    }
  };

  return (
    <section aria-labelledby={heading}>
      <h2 id={heading}>{title}</h2>
      <input ref={field} aria-label="Text" />
      {Object.entries(actions).map(([name, action]) => (
        <button key={name} type="button" onClick={() => press(action)}>
          {name}
        </button>
      ))}
      <output>{answer}</output>
    </section>
  );
}

function asText(value: unknown) {
  if (value instanceof Error) return `${value.name}: ${value.message}`;
  return typeof value === 'string' ? value : (JSON.stringify(value) ?? 'done');
}
