/*
 * Draws a button that types a trigger character for the user and then puts the focus in the field,
 * so that writing can go on at once. `INPUTS` holds what differs between the two kinds, including
 * the test that disables the button.
 */
import { type DraftText, useDraftText } from '@/components/composer/draft_text';
import { t } from '@/i18n/messages';
import { QuickAction } from './QuickAction';

interface Props {
  inputType: keyof typeof INPUTS;
  text: DraftText;
  focus: () => void;
  testID?: string;
}

const INPUTS = {
  at: {
    character: '@',
    glyph: 'at',
    label: { id: t('create_post.mention'), defaultMessage: 'Mention someone' },
    mayFollow: (value: string) => !value.endsWith('@'),
  },
  slash: {
    character: '/',
    glyph: 'slash-forward-box-outline',
    label: { id: t('create_post.command'), defaultMessage: 'Run a command' },
    // A command has to begin the message, so even a single space disables the button.
    mayFollow: (value: string) => value === '',
  },
} as const;

/** Adds an "@" or a "/" at the end of the text, which starts a mention or a command. */
export function InputQuickAction({ inputType, text, focus, testID }: Props) {
  const { character, glyph, label, mayFollow } = INPUTS[inputType];
  const disabled = useDraftText(text, ({ value }) => !mayFollow(value));
  const onPress = () => {
    text.appendWord(character);
    focus();
  };
  return <QuickAction {...{ glyph, label, disabled, onPress, testID }} />;
}
