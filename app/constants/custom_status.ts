/** When a custom status clears: its `duration` on the server, in the order of the menu. */
export const CustomStatusDurationEnum = {
  DONT_CLEAR: '',
  THIRTY_MINUTES: 'thirty_minutes',
  ONE_HOUR: 'one_hour',
  FOUR_HOURS: 'four_hours',
  TODAY: 'today',
  THIS_WEEK: 'this_week',
  DATE_AND_TIME: 'date_and_time',
} as const;

export type CustomStatusDuration = (typeof CustomStatusDurationEnum)[keyof typeof CustomStatusDurationEnum];

/** The label of each duration. */
export const CST: Readonly<Record<CustomStatusDuration, { id: string; defaultMessage: string }>> = {
  '': { id: 'custom_status.expiry_dropdown.dont_clear', defaultMessage: "Don't clear" },
  thirty_minutes: { id: 'custom_status.expiry_dropdown.thirty_minutes', defaultMessage: '30 minutes' },
  one_hour: { id: 'custom_status.expiry_dropdown.one_hour', defaultMessage: '1 hour' },
  four_hours: { id: 'custom_status.expiry_dropdown.four_hours', defaultMessage: '4 hours' },
  today: { id: 'custom_status.expiry_dropdown.today', defaultMessage: 'Today' },
  this_week: { id: 'custom_status.expiry_dropdown.this_week', defaultMessage: 'This week' },
  date_and_time: { id: 'custom_status.expiry_dropdown.date_and_time', defaultMessage: 'Date and Time' },
};

export const CUSTOM_STATUS_TEXT_CHARACTER_LIMIT = 100;
export const CUSTOM_STATUS_TIME_PICKER_INTERVALS_IN_MINUTES = 30;

/** A device event without payload: the user's custom status couldn't be saved. */
export const SET_CUSTOM_STATUS_FAILURE = 'set_custom_status_failure';
