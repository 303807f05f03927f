import { useMemo } from 'react';
import { View } from 'react-native';
import { CardText, CardTitle } from '@/components/post/card/CardMarkdown';
import { getCardStyles } from '@/components/post/card/card_styles';
import type { PostRow } from '@/components/post/post_row';
import { useTheme } from '@/theme/theme_context';
import type { AppBinding } from '@/types/app';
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
  // biome-ignore lint/suspicious/noArrayIndexKey: cards have no ids.
  return cards.map((embed, at) => <EmbeddedBinding key={at} embed={embed} location={location} row={row} />);
}

function EmbeddedBinding({ embed: { label, description, bindings }, row, location }: Props & { embed: AppBinding }) {
  const styles = getCardStyles(useTheme());
  const place = { channelId: row.post.channelId, location };
  return (
    <View style={styles.box} testID="embedded-binding">
      {label ? <CardTitle {...place} value={label} /> : null}
      {description ? (
        <View>
          <CardText {...place} value={description} />
        </View>
      ) : null}
      {bindings?.length ? <EmbeddedSubBindings bindings={bindings} location={location} row={row} /> : null}
    </View>
  );
}
