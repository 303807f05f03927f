import { useMemo } from 'react';
import { View } from 'react-native';
import { costOfControl } from '@/components/post/card/CardButton';
import { CardText, CardTitle } from '@/components/post/card/CardMarkdown';
import { getCardStyles } from '@/components/post/card/card_styles';
import { keyOfRow, type PostRow } from '@/components/post/post_row';
import { Portion } from '@/components/post/show_more/Portion';
import { useTheme } from '@/theme/theme_context';
import type { AppBinding } from '@/types/app';
import { costOfText } from '@/utils/markdown/drawing_cost';
import { bindingCardsOf } from '@/utils/post/post_cards';
import { EmbeddedSubBindings } from './EmbeddedSubBindings';

interface Props {
  row: PostRow;
  location: string;
}

/** Draws the cards that an app has added to a post. */
export function EmbeddedBindings({ row, location }: Props) {
  const { props } = row.post;
  // Memoized, because `bindingCardsOf` generates new random locations for controls without one.
  const cards = useMemo(() => bindingCardsOf(props), [props]);
  return (
    <Portion part={`${keyOfRow(row)} cards`} items={cards} costOf={costOfCard}>
      {(shown) =>
        // biome-ignore lint/suspicious/noArrayIndexKey: cards have no ids.
        shown.map((embed, at) => <EmbeddedBinding key={at} {...{ at, embed, location, row }} />)
      }
    </Portion>
  );
}

const costOfCard = ({ label, description, bindings = [] }: AppBinding) =>
  20 + costOfText(label) + costOfText(description) + bindings.length * costOfControl();

function EmbeddedBinding({ at, embed, row, location }: Props & { at: number; embed: AppBinding }) {
  const { label, description, bindings } = embed;
  const styles = getCardStyles(useTheme());
  const part = `${keyOfRow(row)} card ${label || at}`; // an app may take away those before it
  const place = { part, channelId: row.post.channelId, location };
  return (
    <View style={styles.box} testID="embedded-binding">
      {label ? <CardTitle {...place} value={label} /> : null}
      {description ? (
        <View>
          <CardText {...place} value={description} />
        </View>
      ) : null}
      {bindings?.length ? <EmbeddedSubBindings bindings={bindings} part={part} location={location} row={row} /> : null}
    </View>
  );
}
