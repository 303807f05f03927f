// biome-ignore-all lint/suspicious/noArrayIndexKey: fields have no ids.
import { StyleSheet, Text, View } from 'react-native';
import { CardMarkdown, type CardPlace } from '@/components/post/card/CardMarkdown';
import { getCardStyles } from '@/components/post/card/card_styles';
import { Portion } from '@/components/post/show_more/Portion';
import { useTheme } from '@/theme/theme_context';
import type { MessageAttachmentField } from '@/types/integration';
import { textOfField } from '@/utils/integration/message_attachment';
import { costOfText, firstPieceOf } from '@/utils/markdown/drawing_cost';

/**
 * Rows are formed only from the fields that `Portion` hands back, so a field's partner is chosen
 * among the shown ones. The row and the position in it go into each value's `part`, as in "field 0
 * 1" for the second field of the first row, which keeps the values of one card apart.
 */
export function AttachmentFields({ fields, ...place }: CardPlace & { fields: readonly MessageAttachmentField[] }) {
  const { title } = getCardStyles(useTheme());
  return (
    <Portion part={`${place.part} fields`} items={fields} costOf={costOfField}>
      {(shown) =>
        rowsOf(shown).map((row, line) => (
          <View key={line} style={styles.row} testID="attachment-fields">
            {row.map((field, at) => (
              <View key={at} style={styles.field}>
                {field.title ? <Text style={title}>{firstPieceOf(field.title)}</Text> : null}
                <CardMarkdown {...place} part={`${place.part} field ${line} ${at}`} value={textOfField(field)} />
              </View>
            ))}
          </View>
        ))
      }
    </Portion>
  );
}

/**
 * Also counted by `MessageAttachments` in the cost of a whole card, so a change here affects both
 * portions.
 */
export const costOfField = (field: MessageAttachmentField) =>
  5 + costOfText(field.title) + costOfText(textOfField(field));

/** Puts two short fields that follow each other into the same row. Other fields get their own rows. */
function rowsOf(fields: readonly MessageAttachmentField[]) {
  const rows: MessageAttachmentField[][] = [];
  for (const field of fields) {
    const last = rows.at(-1);
    // A row takes a second field only if both are short. Short, short, short, long, short gives
    // four rows: a pair, then three single fields.
    if (field.short && last?.length === 1 && last[0]?.short) last.push(field);
    else rows.push([field]);
  }
  return rows;
}

/**
 * With `flex: 1`, two fields share the row equally and a single one fills it.
 */
const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: 12 }, field: { flex: 1 } });
