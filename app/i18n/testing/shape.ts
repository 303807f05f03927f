/** Reads from an ICU message what its translation must have too: arguments, tags, plurals and marks. */
import { createIntl } from 'react-intl';

const { formatters } = createIntl({ locale: 'en' });

type Element = ReturnType<ReturnType<typeof formatters.getMessageFormat>['getAst']>[number];

/** The parser's types of elements, each at its number. A number is an argument too: a language may want its own digits. */
const KINDS = ['literal', 'argument', 'argument', 'date', 'time', 'select', 'plural', 'pound', 'tag'];

export interface Shape {
  /** Arguments and tags with their kinds, such as "count:plural". Sorted, each once. */
  slots: string[];
  /** The selectors of each plural. */
  plurals: string[][];
  /** The text as it reads for a large number, with "{name}" for each argument. */
  flat: string;
  /** The words of all branches. */
  words: string;
}

/** Throws if the text isn't an ICU message. */
export function shapeOf(text: string): Shape {
  const message = formatters.getMessageFormat(text, 'en').getAst();
  const all = message.flatMap(withInner);
  const slots = all.flatMap((one) => (isLiteral(one) || !('value' in one) ? [] : `${one.value}:${KINDS[one.type]}`));
  return {
    slots: [...new Set(slots)].sort(),
    plurals: all.flatMap((one) => ('options' in one ? [Object.keys(one.options)] : [])),
    flat: flatten(message),
    words: all.flatMap((one) => (isLiteral(one) && 'value' in one ? one.value : [])).join(' '),
  };
}

const isLiteral = ({ type }: Element) => KINDS[type] === 'literal';

function withInner(element: Element): Element[] {
  if ('children' in element) return [element, ...element.children.flatMap(withInner)];
  if (!('options' in element)) return [element];
  return [element, ...Object.values(element.options).flatMap(({ value }) => value.flatMap(withInner))];
}

const flatten = (elements: Element[] = []): string => elements.map(flatText).join('');

function flatText(element: Element): string {
  if ('children' in element) return flatten(element.children);
  if ('options' in element) return flatten(element.options.other?.value);
  if (!('value' in element)) return '#';
  return isLiteral(element) ? element.value : `{${element.value}}`;
}
