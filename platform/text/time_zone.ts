import { tzOffset } from '@date-fns/tz';

const QUARTER = 15 * 60_000; // zones change their offset only at a full quarter of an hour

const offsets = new Map<string, Map<number, number>>();
/**
 * The last answer of `knownTimeZone`, since every row of a list asks for the same zone. It is kept only while they are
 * drawn, since the device's zone may change.
 */
let lastAsked: { zone?: string | null; known: string } | undefined;

/** The device's zone: "Europe/Berlin". */
export const getTimeZone = () => new Intl.DateTimeFormat().resolvedOptions().timeZone;

/** Gives the zone itself, or the device's when the zone is empty or unknown to the browser. */
export function knownTimeZone(zone?: string | null): string {
  if (!lastAsked || lastAsked.zone !== zone) {
    lastAsked = { zone, known: zone && !Number.isNaN(tzOffset(zone, new Date())) ? zone : getTimeZone() };
    queueMicrotask(() => {
      lastAsked = undefined;
    });
  }
  return lastAsked.known;
}

/** Minutes east of UTC at that instant. Long lists ask for thousands of them, so they are kept. */
export function offsetAt(instant: number, zone: string) {
  const known = knownTimeZone(zone);
  const ofZone = offsets.get(known) ?? new Map<number, number>();
  offsets.set(known, ofZone);
  const quarter = Math.floor(instant / QUARTER);
  const offset = ofZone.get(quarter) ?? tzOffset(known, new Date(quarter * QUARTER));
  ofZone.set(quarter, offset);
  return offset;
}
