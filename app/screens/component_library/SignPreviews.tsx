/*
 * Sample drawings of signs: emojis, file icons, a spinner, a toast, an empty search result and a
 * tutorial highlight. The exported components hand States a function from the theme to captioned
 * elements, and States calls it while rendering, so theme colours reach text styles as plain
 * values. Most samples are static. The tutorial sample keeps state of its own, because its overlay
 * needs bounds that are measured when a button is pressed.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { Button } from '@/components/Button';
import { EmojiWrapper } from '@/components/emoji/EmojiWrapper';
import { FileIcon } from '@/components/file/FileIcon';
import { Loading } from '@/components/Loading';
import { NoResultsWithTerm } from '@/components/search/NoResultsWithTerm';
import { Toast } from '@/components/Toast';
import { measureBounds, UNMEASURED } from '@/components/tutorial/bounds';
import { LongPressIllustration } from '@/components/tutorial/LongPressIllustration';
import { TutorialHighlight } from '@/components/tutorial/TutorialHighlight';
import { TutorialSwipeLeft } from '@/components/tutorial/TutorialSwipeLeft';
import { TabTypes } from '@/constants/search_tabs';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { States } from './States';

/**
 * Names double as React keys, so they must differ. The icon's extension is the part after the
 * first dot, so a name needs exactly one: "song.mp3" gives "mp3", whereas "a.tar.gz" would give
 * "tar".
 */
const FILES = ['song.mp3', 'page.html', 'photo.png', 'list.pdf', 'talk.pptx', 'sums.xlsx', 'notes.txt', 'all.zip'];

/**
 * The second emoji is given a name meant to match nothing, together with the literal text and a
 * text style in the theme's colour for drawing it as words.
 */
export const EmojiPreview = () => (
  <States
    of={({ centerChannelColor: color }) => ({
      'a picture, and a name without one': (
        <View style={styles.row}>
          <EmojiWrapper emojiName="vorlinde" size={24} />
          <EmojiWrapper
            emojiName="no_such_emoji"
            literal=":no_such_emoji:"
            textStyle={{ ...typography('Body', 200), color }}
          />
        </View>
      ),
    })}
  />
);

/**
 * The last icon gets no file at all, just the failed flag, so it stands outside the list that is
 * mapped from the names.
 */
export const FileIconPreview = () => (
  <States
    of={() => ({
      'kinds of files': (
        <View style={styles.row}>
          {FILES.map((name) => (
            <FileIcon key={name} file={{ name, extension: name.split('.')[1] }} iconSize={40} />
          ))}
          <FileIcon failed iconSize={40} />
        </View>
      ),
    })}
  />
);

export const LoadingPreview = () => (
  <States
    of={({ centerChannelColor: color }) => ({
      'with a text': (
        <Loading
          containerStyle={styles.loading}
          footerText="Loading the ships …"
          footerTextStyles={{ ...typography('Body', 100), color }}
          size="large"
        />
      ),
    })}
  />
);

/**
 * A plain style with full opacity is passed as the animated style, so the toast is drawn at rest
 * and no animation has to run first.
 */
export const ToastPreview = () => (
  <States
    of={() => ({
      'with a glyph': <Toast animatedStyle={styles.seen} iconName="check" message="The ship has been unloaded." />,
    })}
  />
);

export const NoResultsPreview = () => (
  <States
    of={() => ({
      'no messages': <NoResultsWithTerm term="harbour" />,
      'no files': (
        <NoResultsWithTerm term="an unusually long term that nobody else has ever used" type={TabTypes.FILES} />
      ),
    })}
  />
);

/**
 * The sample is a component of its own because it uses hooks. Called directly inside the function
 * given to States, those hooks would count as hooks of States.
 */
export const TutorialHighlightPreview = () => <States of={() => ({ 'round a button': <Highlighted /> })} />;

/**
 * Pressing the button measures the view behind the ref and stores the result, which is handed on
 * to the highlight. Dismissing puts UNMEASURED back, so the sample returns to its first state and
 * can be pressed again.
 */
function Highlighted() {
  const theme = useTheme();
  // The ref sits on the wrapping view, not on the button. That view is aligned to the start so
  // that it shrinks to the button's width; stretched, it would give bounds as wide as the row.
  const button = useRef<ViewInstance>(null);
  const [itemBounds, setBounds] = useState(UNMEASURED);
  return (
    <View ref={button} style={styles.start}>
      <Button onPress={() => measureBounds(button, setBounds)} text="Point at this" theme={theme} />
      <TutorialHighlight itemBounds={itemBounds} itemBorderRadius={4} onDismiss={() => setBounds(UNMEASURED)}>
        <TutorialSwipeLeft
          drawing={<LongPressIllustration />}
          message="Long-press on an item to view a user's profile"
        />
      </TutorialHighlight>
    </View>
  );
}

const styles = StyleSheet.create({
  loading: { alignItems: 'center', gap: 8 },
  row: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  seen: { opacity: 1 },
  start: { alignSelf: 'flex-start' },
});
