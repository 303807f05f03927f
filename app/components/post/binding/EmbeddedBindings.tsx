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
        shown.map((embed, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: cards have no ids.
          <EmbeddedBinding key={at} name={nameAmong(cards, embed)} {...{ embed, location, row }} />
        ))
      }
    </Portion>
  );
}

const costOfCard = ({ label, description, bindings = [] }: AppBinding) =>
  bindings.reduce((cost, binding) => cost + costOfControl(binding), 20 + costOfText(label) + costOfText(description));

/** Tells a card from the others of its message. An app may change its description, or take some of the others away. */
function nameAmong(cards: readonly AppBinding[], card: AppBinding) {
  const namesakes = cards.filter(({ label }) => label === card.label);
  if (namesakes.length === 1) return card.label;
  return `${card.label} ${namesakes.indexOf(card)} of ${namesakes.length}`;
}

function EmbeddedBinding({ name, embed, row, location }: Props & { name?: string; embed: AppBinding }) {
  const { label, description, bindings } = embed;
  const styles = getCardStyles(useTheme());
  const part = `${keyOfRow(row)} card ${name}`;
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
