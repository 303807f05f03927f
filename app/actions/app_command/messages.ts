import { t } from '@/i18n/messages';

/** Why a text isn't a command. */
export const ParseErrors = {
  PARSER: { id: t('apps.error.parser'), defaultMessage: 'Parsing error: {error}' },
  NO_BINDINGS: { id: t('apps.error.parser.no_bindings'), defaultMessage: 'No command bindings.' },
  NO_SLASH: { id: t('apps.error.parser.no_slash_start'), defaultMessage: 'Command must start with a `/`.' },
  NO_MATCH: {
    id: t('apps.error.parser.no_match'),
    defaultMessage: '`{command}`: No matching command found in this workspace.',
  },
  NON_LEAF: { id: t('apps.error.parser.execute_non_leaf'), defaultMessage: 'You must select a subcommand.' },
  UNEXPECTED_STATE: {
    id: t('apps.error.parser.unexpected_state'),
    defaultMessage: 'Unreachable: Unexpected state in matchBinding: `{state}`.',
  },
  NO_ARGUMENT: { id: t('apps.error.parser.no_argument_pos_x'), defaultMessage: 'Unable to identify argument.' },
  MISSING_FIELD_VALUE: { id: t('apps.error.parser.missing_field_value'), defaultMessage: 'Field value is missing.' },
  MISSING_FIELD_NAME: { id: t('apps.error.parser.missing_field_name'), defaultMessage: 'Field name is missing.' },
  UNEXPECTED_FLAG: {
    id: t('apps.error.parser.unexpected_flag'),
    defaultMessage: 'Command does not accept flag `{flagName}`.',
  },
  MULTIPLE_EQUAL: { id: t('apps.error.parser.multiple_equal'), defaultMessage: 'Multiple `=` signs are not allowed.' },
  UNEXPECTED_WHITESPACE: {
    id: t('apps.error.parser.unexpected_whitespace'),
    defaultMessage: 'Unreachable: Unexpected whitespace.',
  },
  UNEXPECTED_LIST: {
    id: t('apps.error.parser.unexpected_squared_bracket'),
    defaultMessage: 'Unexpected list opening.',
  },
  MISSING_QUOTE: {
    id: t('apps.error.parser.missing_quote'),
    defaultMessage: 'Matching double quote expected before end of input.',
  },
  MISSING_TICK: {
    id: t('apps.error.parser.missing_tick'),
    defaultMessage: 'Matching tick quote expected before end of input.',
  },
  EMPTY_VALUE: { id: t('apps.error.parser.empty_value'), defaultMessage: 'Empty values are not allowed.' },
  MISSING_LIST_END: { id: t('apps.error.parser.missing_list_end'), defaultMessage: 'Expected list closing token.' },
  UNEXPECTED_COMMA: { id: t('apps.error.parser.unexpected_comma'), defaultMessage: 'Unexpected comma.' },
  UNEXPECTED_CHARACTER: { id: t('apps.error.parser.unexpected_character'), defaultMessage: 'Unexpected character.' },
};

/** Why a command can't be sent to its app. */
export const CallErrors = {
  MISSING_BINDING: { id: t('apps.error.parser.missing_binding'), defaultMessage: 'Missing command bindings.' },
  MISSING_SOURCE: { id: t('apps.error.parser.missing_source'), defaultMessage: 'Form has neither submit nor source.' },
  MISSING_SUBMIT: { id: t('apps.error.parser.missing_submit'), defaultMessage: 'No submit call in binding or form.' },
  NO_FORM: { id: t('apps.error.parser.no_form'), defaultMessage: 'No form found.' },
  FIELD_MISSING: {
    id: t('apps.error.command.field_missing'),
    defaultMessage: 'Required fields missing: `{fieldName}`.',
  },
};

/** What is wrong with a choice. */
export const ChoiceErrors = {
  UNKNOWN_OPTION: {
    id: t('apps.error.command.unknown_option'),
    defaultMessage: 'Unknown option for field `{fieldName}`: `{option}`.',
  },
  SAME_OPTION: {
    id: t('apps.error.command.same_option'),
    defaultMessage: 'Option repeated for field `{fieldName}`: `{option}`.',
  },
  UNKNOWN_USER: {
    id: t('apps.error.command.unknown_user'),
    defaultMessage: 'Unknown user for field `{fieldName}`: `{option}`.',
  },
  SAME_USER: {
    id: t('apps.error.command.same_user'),
    defaultMessage: 'User repeated for field `{fieldName}`: `{option}`.',
  },
  UNKNOWN_CHANNEL: {
    id: t('apps.error.command.unknown_channel'),
    defaultMessage: 'Unknown channel for field `{fieldName}`: `{option}`.',
  },
  SAME_CHANNEL: {
    id: t('apps.error.command.same_channel'),
    defaultMessage: 'Channel repeated for field `{fieldName}`: `{option}`.',
  },
};

/** Texts of suggestions that don't come from the app. */
export const RowTexts = {
  PARSER_ERROR: { id: t('apps.suggestion.errors.parser_error'), defaultMessage: 'Parsing error' },
  NO_SUGGESTION: { id: t('apps.suggestion.no_suggestion'), defaultMessage: 'No matching suggestions.' },
  NO_STATIC: { id: t('apps.suggestion.no_static'), defaultMessage: 'No matching options.' },
  NO_DYNAMIC: { id: t('apps.suggestion.no_dynamic'), defaultMessage: 'No data was returned for dynamic suggestions' },
  DYNAMIC_ERROR: { id: t('apps.suggestion.dynamic.error'), defaultMessage: 'Dynamic select error' },
  ERROR: { id: t('apps.error'), defaultMessage: 'Error: {error}' },
  PREPARING_LOOKUP: {
    id: t('apps.error.lookup.error_preparing_request'),
    defaultMessage: 'Error preparing lookup request: {errorMessage}',
  },
  LIST_START: { id: t('apps.suggestion.list.start'), defaultMessage: 'Start building a list' },
  LIST_NEXT: { id: t('apps.suggestion.list.next'), defaultMessage: 'Add new element' },
  LIST_END: { id: t('apps.suggestion.list.end'), defaultMessage: 'End list' },
  NO_USER: { id: t('apps.suggestion.no_user'), defaultMessage: 'No user found' },
  NO_CHANNEL: { id: t('apps.suggestion.no_channel'), defaultMessage: 'No channel found' },
};
