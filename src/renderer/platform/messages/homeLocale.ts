import { joinLocaleRegion } from '../../../foundation/model/settings/locales.ts';

let region = '';

export const setHomeRegion = (systemRegion = ''): void => void (region = systemRegion);

/**
 * A language as it is written where the user lives: Britons begin a date with the day, Americans with the month. For
 * what people type, and for what was written for readers everywhere, such as a workbook's dates.
 */
export const homeLocaleOf = (locale: string): string => joinLocaleRegion({ locale, region });
