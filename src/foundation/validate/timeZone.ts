/** Whether the text names a time zone of the IANA database, such as "Europe/Lisbon". */
export function isTimeZone(text: string): boolean {
  // The platform also takes plain offsets, which know no summer time.
  if (/^[+-]/.test(text)) return false;
  try {
    new Intl.DateTimeFormat('en', { timeZone: text });
    return true;
  } catch {
    return false;
  }
}
