import type { System } from '../../contract/system.ts';

/** What the user's settings say, most wanted first. */
export function readLocale(env: NodeJS.ProcessEnv): Pick<System, 'languages' | 'region'> {
  const locale = env.LC_ALL || env.LC_MESSAGES || env.LANG || '';
  const names = [...(env.LANGUAGE ?? '').split(':'), locale].map(languageTag).filter((tag) => tag !== null);
  const languages = names.length > 0 ? [...new Set(names)] : ['en-US'];
  // Many have their desktop in English, and dates as their country writes them.
  const places = [env.LC_ALL, env.LC_TIME, env.LC_ADDRESS, env.LANG, ...languages].map((place) =>
    regionOf(place ?? ''),
  );
  const region = places.find((place) => place !== null) ?? 'US';
  return { languages: () => [...languages], region: () => region };
}

/** "de_AT.UTF-8@euro" gives "de-AT"; "C" names no language. */
function languageTag(locale: string): string | null {
  const [name = ''] = locale.split(/[.@]/);
  try {
    return /^[a-z]{2,3}(?![a-z])/i.test(name)
      ? (Intl.getCanonicalLocales(name.replaceAll('_', '-'))[0] ?? null)
      : null;
  } catch {
    return null;
  }
}

function regionOf(locale: string): string | null {
  const tag = languageTag(locale);
  return tag ? (new Intl.Locale(tag).region ?? null) : null;
}
