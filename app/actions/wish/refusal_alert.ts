import { Alert } from 'react-native';
import { pluckUnique } from '@/utils/values';

/** Refusals that follow each other within so many milliseconds are told in one alert. */
const TOGETHER_WITHIN = 1000;

interface Refusal {
  /** What kind of choice was refused, such as "Favorite". */
  title: string;
  /** What it was about, such as a channel. */
  name?: string;
  reason: string;
}

let refusals: Refusal[] = [];
let timer: ReturnType<typeof setTimeout> | undefined;

/** Tells what was refused and why, together with other refusals at the same time. */
export function alertRefusal(refusal: Refusal): void {
  refusals.push(refusal);
  clearTimeout(timer);
  timer = setTimeout(() => {
    const titles = pluckUnique('title')(refusals).map(nameAll);
    Alert.alert(titles.join(', '), pluckUnique('reason')(refusals).join('\n'));
    refusals = [];
  }, TOGETHER_WITHIN);
}

/** Adds the name of what the refusals with this title are about, unless they are about several things. */
function nameAll(title: string): string {
  const [name, ...others] = new Set(refusals.filter((one) => one.title === title).map((one) => one.name));
  return name && !others.length ? `${title} – ${name}` : title;
}
