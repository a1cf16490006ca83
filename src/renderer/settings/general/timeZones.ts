import type { TimeZoneState } from '../../../contracts/host/desktopSettings.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import type { PickerEntry } from '../../settings-rows/picker/pickerEntries.ts';
import { text } from './messages.ts';

/** No zone has this name. */
export const AUTOMATIC = '(automatic)';

/** `America/New_York` → `New York`. */
const displayNameOf = (zone: string) => zone.slice(zone.lastIndexOf('/') + 1).replaceAll('_', ' ');

const entryOf = (zone: string): PickerEntry => ({
  value: zone,
  label: displayNameOf(zone),
  searchText: zone,
});

export function timeZoneEntries({ detected, override }: TimeZoneState, say: Texts['say']): PickerEntry[] {
  const known = [...new Set([...Intl.supportedValuesOf('timeZone'), 'UTC'])];
  const label = detected ? say(text.autoDetected, { 0: displayNameOf(detected) }) : say(text.autoDetect);
  return [
    { value: AUTOMATIC, label },
    ...(override !== null && !known.includes(override) ? [entryOf(override)] : []),
    ...known.map(entryOf).sort((one, other) => one.label.localeCompare(other.label, 'en')),
  ];
}

/** What the clock shows there. Undefined for a zone that this system doesn't know. */
export function timeIn(timeZone: string, atMs: number, locale: string): string | undefined {
  try {
    return dateText(atMs, 'time', locale, timeZone);
  } catch {
    return undefined;
  }
}
