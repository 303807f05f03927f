/** "/weather": commands on three levels. Their forms are part of the bindings, so clients needn't fetch them. */
import type { Call } from '@server/http/call';
import { AppFieldTypes } from '@/constants/apps';
import type { AppField, AppForm } from '@/types/app';
import { type App, chosenIn, entry, ok, optionsOf, refuse } from './app';

const { BOOL, STATIC_SELECT, TEXT } = AppFieldTypes;

const CITIES = optionsOf('Bergen', 'Lisbon', 'New York');
const SKIES = [':sunny: Clear', ':cloud: Overcast', ':umbrella: Showers', ':partly_sunny: Fair'];
/**
 * Both the check and the refusal's text in `forecast` take their limit from here.
 */
const MOST_DAYS = 7;

/**
 * Shared by both forms, which spread it into a field of their own and add what differs: a preset
 * value in the one, a position and the duty to choose in the other.
 */
const CITY: AppField = { name: 'city', label: 'city', type: STATIC_SELECT, options: CITIES, description: 'Which port' };

const FORECAST: AppForm = {
  submit: { path: '/forecast' },
  fields: [
    { ...CITY, value: CITIES[0] },
    { name: 'days', label: 'days', type: TEXT, subtype: 'number', value: '2', description: 'How far ahead' },
  ],
};

const WARNING: AppForm = {
  submit: { path: '/warn' },
  fields: [
    { ...CITY, position: 1, is_required: true },
    { name: 'siren', label: 'siren', type: BOOL, value: 'false', description: 'Sound the siren, too' },
  ],
};

export const weather: App = {
  id: 'weather',
  channelInfo: [entry('now', 'Weather on the pier', { icon: 'flag-outline' })],
  commands: [
    {
      location: 'weather',
      label: 'weather',
      hint: '[now|forecast|warning]',
      description: 'Ask the weather station',
      bindings: [
        entry('now', 'now', { description: 'As it is on the pier' }),
        { location: 'forecast', label: 'forecast', description: 'For the days to come', form: FORECAST },
        {
          location: 'warning',
          label: 'warning',
          hint: '[raise|lower]',
          description: 'The storm flag',
          bindings: [
            { location: 'raise', label: 'raise', hint: '[city]', description: 'Warn of a storm', form: WARNING },
            entry('lower', 'lower', { description: 'Give the all-clear' }),
          ],
        },
      ],
    },
  ],
  paths: {
    '/now': () => ok(':partly_sunny: **14 °C**, wind west 4, 1016 hPa and rising.'),
    '/forecast': forecast,
    '/warn': warn,
    '/lower': () => ok('The storm flag is down.'),
  },
};

/**
 * Makes the forecast up from the length of the city's name and the day's index, so the same
 * question gets the same answer each time.
 */
function forecast(call: Call) {
  const [city = ''] = chosenIn(call, 'city');
  // An empty text becomes 0 and a word becomes NaN. The check below refuses both, as it does 2.5
  // or 8.
  const days = Number(call.body.fields('values').text('days'));
  if (!Number.isInteger(days) || days < 1 || days > MOST_DAYS)
    return refuse({ text: `I can see 1 to ${MOST_DAYS} days ahead.` });
  const lines = Array.from({ length: days }, (_, day) => {
    // For a city of six letters the first day has luck 6: 6 % 4 picks the showers, and 11 + 6 % 7
    // makes 17 °C. The next day has luck 9, so it is overcast at 13 °C. Temperatures stay between
    // 11 and 17 °C.
    const luck = city.length + day * 3;
    return `${day + 1}. ${SKIES[luck % SKIES.length]}, ${11 + (luck % 7)} °C`;
  });
  return ok([`The next days in **${city}**:`, ...lines].join('\n'));
}

function warn(call: Call) {
  const siren = call.body.fields('values').flag('siren') ? ', and the siren sounds' : '';
  return ok(`The storm flag is up in ${chosenIn(call, 'city')}${siren}.`);
}
