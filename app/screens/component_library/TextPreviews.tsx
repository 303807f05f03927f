/*
 * Sample drawings of formatted text, dates, times, an error and user tags. The functions given to
 * States turn the current theme into captioned elements, mostly through one shared text style.
 * Dates and clock times come from one fixed instant with an explicit time zone, so they don't
 * depend on the device's clock or zone. The relative time is instead counted back from the
 * present.
 */
import { Text } from 'react-native';
import { ErrorTextComponent } from '@/components/form/ErrorTextComponent';
import { FormattedDate } from '@/components/formatted/FormattedDate';
import { FormattedRelativeTime } from '@/components/formatted/FormattedRelativeTime';
import { FormattedText } from '@/components/formatted/FormattedText';
import { FormattedTime } from '@/components/formatted/FormattedTime';
import { BotTag } from '@/components/user/BotTag';
import { GuestTag } from '@/components/user/GuestTag';
import { toMilliseconds } from '@/constants/duration';
import type { Theme } from '@/constants/preferences';
import { t } from '@/i18n/messages';
import { typography } from '@/theme/typography';
import { OnSidebar, States } from './States';

/**
 * Late enough in the day for the zone to change the date: 18:05 UTC on 9 July is 03:05 on 10 July
 * in Tokyo, nine hours ahead.
 */
const MOMENT = new Date('2026-07-09T18:05:00Z');
/**
 * Computed once, when the module loads. A fixed instant would drift further into the past from day
 * to day and change the text that is drawn.
 */
const HOURS_AGO = Date.now() - toMilliseconds({ hours: 5.5 });

const look = ({ centerChannelColor: color }: Theme) => ({ ...typography('Body', 200), color });

/**
 * The value for "term" is an element rather than a string, which shows that a part of the sentence
 * can have its own colour.
 */
export const FormattedTextPreview = () => (
  <States
    of={(theme) => ({
      'with an element': (
        <FormattedText
          id={t('mobile.no_results_with_term.messages')}
          defaultMessage="No matches found for “{term}”"
          style={look(theme)}
          values={{ term: <Text style={{ color: theme.linkColor }}>harbour</Text> }}
        />
      ),
    })}
  />
);

export const FormattedDatePreview = () => (
  <States
    of={(theme) => ({
      'in Tokyo': <FormattedDate style={look(theme)} timezone="Asia/Tokyo" value={MOMENT} />,
      'with its weekday': (
        <FormattedDate format={{ dateStyle: 'full' }} style={look(theme)} timezone="UTC" value={MOMENT} />
      ),
    })}
  />
);

/**
 * Both draw the same instant, 18:05 UTC, which is 6:05 in the evening on a 12-hour clock.
 */
export const FormattedTimePreview = () => (
  <States
    of={(theme) => ({
      '12 hours': <FormattedTime style={look(theme)} timezone="UTC" value={MOMENT} />,
      '24 hours': <FormattedTime isMilitaryTime style={look(theme)} timezone="UTC" value={MOMENT} />,
    })}
  />
);

export const FormattedRelativeTimePreview = () => (
  <States
    of={(theme) => ({
      'in the past': <FormattedRelativeTime style={look(theme)} value={HOURS_AGO} />,
    })}
  />
);

export const ErrorTextPreview = () => (
  <States
    of={() => ({
      'an error': <ErrorTextComponent error={new Error('The harbour master doesn’t answer.')} />,
    })}
  />
);

/**
 * Aligning the tags to the start keeps them at their own width instead of being stretched across
 * the column.
 */
export const TagPreview = () => (
  <States
    of={() => ({
      'on the centre’s colour': <GuestTag style={{ alignSelf: 'flex-start' }} />,
      'in a title': (
        <OnSidebar>
          <BotTag inTitle style={{ alignSelf: 'flex-start', margin: 8 }} />
        </OnSidebar>
      ),
    })}
  />
);
