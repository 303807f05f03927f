import { StyleSheet, View } from 'react-native';
import type { DraftText } from '@/components/composer/draft_text';
import { partId } from '@/components/part_id';
import { type Attaching, AttachmentActions } from './AttachmentActions';
import { InputQuickAction } from './InputQuickAction';
import { PostPriorityAction, type Prioritizing } from './PostPriorityAction';

interface Props extends Attaching, Prioritizing {
  text: DraftText;
  offersPriority: boolean;
  /** Moves the focus to the text field. */
  focus: () => void;
  testID?: string;
}

/** The row of buttons below the text field. */
export function QuickActions({ text, focus, offersPriority, postPriority, updatePostPriority, ...attaching }: Props) {
  const { testID } = attaching;
  return (
    <View style={styles.row} testID={testID}>
      <InputQuickAction inputType="at" {...{ text, focus }} testID={partId(testID, 'at_input_action')} />
      <InputQuickAction inputType="slash" {...{ text, focus }} testID={partId(testID, 'slash_input_action')} />
      <AttachmentActions {...attaching} />
      {offersPriority && (
        <PostPriorityAction {...{ postPriority, updatePostPriority }} testID={partId(testID, 'post_priority_action')} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flex: 1, flexDirection: 'row', flexWrap: 'wrap' } });
