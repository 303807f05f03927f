import { StyleSheet, View } from 'react-native';
import { type AutoCompleteSelectorProps, AutoCompleteSelectorView } from '@/components/form/AutoCompleteSelectorView';
import { useMarkdownScope } from '@/components/markdown/markdown_scope';
import type { ApiDialogOption } from '@/types/integration';

type PassedOn = 'dataSource' | 'disabled' | 'options' | 'placeholder' | 'shownText' | 'teamId';

interface Props extends Pick<AutoCompleteSelectorProps, PassedOn> {
  onPick: (option: ApiDialogOption) => void;
}

/** A field for choosing one option, on its own row among a card's buttons. */
export function CardMenu({ onPick, ...field }: Props) {
  const { teammateNameDisplay } = useMarkdownScope();
  return (
    <View style={styles.menu}>
      <AutoCompleteSelectorView
        {...field}
        onSelected={(choice) => !Array.isArray(choice) && onPick(choice)}
        teammateNameDisplay={teammateNameDisplay}
      />
    </View>
  );
}

// The negative margin removes the space that a form has below each field.
const styles = StyleSheet.create({ menu: { marginBottom: -12, width: '100%' } });
