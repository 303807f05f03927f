/*
 * Lists the modifiers for the chosen team under a heading that also holds the `TeamPicker`. A
 * press hands the whole modifier to `onInsert`, whose owner changes the text and places the caret.
 * Choosing another team renders the list anew with the modifiers that fit it.
 */
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { OptionItem } from '@/components/option/OptionItem';
import { ALL_TEAMS_ID } from '@/constants/team';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { TeamPicker, type TeamPickerProps } from '@/screens/home/search/TeamPicker';
import { useTheme } from '@/theme/theme_context';
import type { CatalogueText } from '@/utils/server/client_error';
import { getInitialStyles } from './initial_styles';

export interface SearchModifier {
  /**
   * Inserted as it stands and also shown as the label. It serves as the key of the row too, so it
   * must be unique in the list.
   */
  term: string;
  /**
   * Translated only on rendering, which lets the lists below be constants.
   */
  description: CatalogueText;
  /** The position of the caret relative to the end of the text. */
  cursorPosition?: number;
}

/**
 * A user or a channel is a filter only within one team, so these two are missing when all teams
 * are searched.
 */
const IN_ONE_TEAM: readonly SearchModifier[] = [
  { term: 'From:', description: { id: t('mobile.search.modifier.from'), defaultMessage: 'a specific user' } },
  { term: 'In:', description: { id: t('mobile.search.modifier.in'), defaultMessage: 'a specific channel' } },
];
/**
 * Offered in either case, after the two above if one team is searched.
 */
const IN_ALL_TEAMS: readonly SearchModifier[] = [
  { term: '-', description: { id: t('mobile.search.modifier.exclude'), defaultMessage: 'exclude search terms' } },
  {
    term: '""',
    description: { id: t('mobile.search.modifier.phrases'), defaultMessage: 'messages with phrases' },
    cursorPosition: -1,
  },
];

const getModifiersSectionsData = (teamId: string) =>
  teamId === ALL_TEAMS_ID ? IN_ALL_TEAMS : [...IN_ONE_TEAM, ...IN_ALL_TEAMS];

export interface ModifiersProps extends TeamPickerProps {
  onInsert: (modifier: SearchModifier) => void;
}

/** The filters that can be inserted into the search field, such as "from:". */
export function Modifiers({ onInsert, ...picker }: ModifiersProps) {
  const styles = getInitialStyles(useTheme());
  return (
    <>
      <View style={styles.titleRow}>
        <FormattedText
          id={t('screen.search.modifier.header')}
          defaultMessage="Search options"
          role="heading"
          aria-level={2}
          style={styles.title}
        />
        <TeamPicker {...picker} />
      </View>
      {getModifiersSectionsData(picker.teamId).map((item) => (
        <Modifier key={item.term} item={item} onInsert={onInsert} />
      ))}
    </>
  );
}

/**
 * A component of its own because `usePreventDoubleTap` is a hook: each row calls it once, and it
 * could not be called in a loop over a list whose length changes with the team.
 */
function Modifier({ item, onInsert }: { item: SearchModifier } & Pick<ModifiersProps, 'onInsert'>) {
  const { formatMessage } = useIntl();
  const styles = getInitialStyles(useTheme());
  return (
    <OptionItem
      type="default"
      inline
      icon="plus-box-outline"
      label={item.term}
      description={formatMessage(item.description).trim()}
      action={usePreventDoubleTap(() => onInsert(item))}
      containerStyle={styles.modifier}
      testID={`search.modifier.${item.term}`}
    />
  );
}
