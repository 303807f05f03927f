import type { KeyboardEvent } from 'react';

const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

/** Arrows move between the radio buttons of a group. They choose none, since a choice may be sent or close its sheet. */
export function moveAmongRadios(event: KeyboardEvent<HTMLElement>): void {
  const radio = event.currentTarget;
  const step = STEPS[event.key];
  if (!step || radio.role !== 'radio' || event.ctrlKey || event.altKey || event.metaKey) return;
  const group = radio.closest('[role=radiogroup], [role=dialog], [role=main]');
  const radios = [...(group?.querySelectorAll<HTMLElement>('[role=radio]') ?? [])];
  radios.at((radios.indexOf(radio) + step) % radios.length)?.focus();
  event.preventDefault(); // or the list would scroll too
}
