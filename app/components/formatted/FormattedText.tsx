import { cloneElement, isValidElement, type ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Text, type TextProps } from 'react-native';

/** For a message's placeholders: texts, numbers and elements. For its tags: what to draw with their content. */
export type MessageValues = Record<string, ReactNode | Date | ((content: ReactNode[]) => ReactNode)>;

interface Props extends Omit<TextProps, 'id' | 'children'> {
  id: string;
  defaultMessage?: string;
  values?: MessageValues;
}

/** A text of the catalogue. A translation may put elements in another order, or use one twice. */
export function FormattedText({ id, defaultMessage = '', values, ...textProps }: Props) {
  const message: ReactNode = useIntl().formatMessage({ id, defaultMessage }, values);
  return <Text {...textProps}>{Array.isArray(message) ? message.map(withOwnKey) : message}</Text>;
}

const withOwnKey = (piece: ReactNode, index: number) =>
  isValidElement(piece) ? cloneElement(piece, { key: index }) : piece;
