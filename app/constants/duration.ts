interface Duration {
  days?: number;
  hours?: number;
  minutes?: number;
  seconds?: number;
}

export function toMilliseconds({ days = 0, hours = 0, minutes = 0, seconds = 0 }: Duration) {
  return (((days * 24 + hours) * 60 + minutes) * 60 + seconds) * 1000;
}

export function isSameYear(date: Date, other = new Date()) {
  return date.getFullYear() === other.getFullYear();
}

export function isSameMonth(date: Date, other = new Date()) {
  return date.getMonth() === other.getMonth() && isSameYear(date, other);
}

export function isSameDate(date: Date, other = new Date()) {
  return date.getDate() === other.getDate() && isSameMonth(date, other);
}

export function isToday(date: Date) {
  return isSameDate(date);
}

export function isYesterday(date: Date, today = new Date()) {
  const yesterday = new Date(today);
  yesterday.setDate(yesterday.getDate() - 1);
  return isSameDate(date, yesterday);
}
