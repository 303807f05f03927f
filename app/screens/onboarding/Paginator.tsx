import { useIntl } from 'react-intl';
import { Pressable, StyleSheet, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { shinesOn } from './pager_motion';
import { SLIDES } from './slides';

interface Props {
  current: number;
  moveToSlide: (slide: number) => void;
}

export function Paginator({ current, moveToSlide }: Props) {
  const { formatMessage } = useIntl();
  const backgroundColor = useTheme().buttonBg;
  return (
    <View style={styles.dots}>
      {SLIDES.map(({ title }, index) => (
        <Pressable
          key={title.id}
          role="button"
          aria-current={index === current}
          aria-label={formatMessage(
            { id: t('onboarding.page'), defaultMessage: 'Page {number}' },
            { number: index + 1 },
          )}
          onPress={() => moveToSlide(index)}
          style={dimsOnPress(styles.place)}
        >
          <TouchMargin size={8} />
          <div style={{ ...halo, ...shinesOn(index, 0.15), backgroundColor }} />
          <div style={{ ...dot, backgroundColor, opacity: 0.25 }} />
          <div style={{ ...dot, ...shinesOn(index), backgroundColor }} />
        </Pressable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  dots: {
    alignSelf: 'center',
    flexDirection: 'row',
    height: 15,
    justifyContent: 'space-between',
    marginTop: 8, // else the halo lies on the last line of a slide that scrolls
    width: 120,
  },
  place: { height: 8, width: 24 },
});

const dot = { borderRadius: 5, height: 8, left: 8, position: 'absolute', top: 0, width: 8 } as const;
const halo = { borderRadius: 8, height: 16, left: 4, position: 'absolute', top: -4, width: 16 } as const;
