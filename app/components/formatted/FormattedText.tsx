import { cloneElement, isValidElement, type ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Text, type TextProps } from 'react-native';

/** A text, number or element for each placeholder of the message. For each tag, a function that draws its content. */
export type MessageValues = Record<string, ReactNode | Date | ((content: ReactNode[]) => ReactNode)>;

interface Props extends Omit<TextProps, 'id' | 'children'> {
  id: string;
  defaultMessage?: string;
  values?: MessageValues;
}

/** Draws a translated text. Translations may use its elements in another order, or more than once. */
export function FormattedText({ id, defaultMessage = '', values, ...textProps }: Props) {
  const message: ReactNode = useIntl().formatMessage({ id, defaultMessage }, values);
  return <Text {...textProps}>{Array.isArray(message) ? message.map(withOwnKey) : message}</Text>;
}

const withOwnKey = (piece: ReactNode, index: number) =>
  isValidElement(piece) ? cloneElement(piece, { key: index }) : piece;
