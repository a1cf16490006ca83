import { useMemo } from 'react';
import { type LocalePreference, SUPPORTED_LOCALES } from '../../../foundation/model/settings/locales.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import type { PickerEntry } from '../../settings-rows/picker/pickerEntries.ts';
import { SearchablePicker } from '../../settings-rows/picker/SearchablePicker.tsx';
import { text } from './messages.ts';

export interface LanguagePickerProps {
  preference: LocalePreference;
  onPreferenceChange(preference: LocalePreference): void;
  disabled: boolean;
}

/** Each language under its own name. English names are searched too, as a way out of a language one can't read. */
export function LanguagePicker({ preference, onPreferenceChange, disabled }: LanguagePickerProps) {
  const { say, locale } = useTexts();
  const entries = useMemo((): PickerEntry<LocalePreference>[] => {
    const names = new Intl.DisplayNames(locale, { type: 'language' });
    const languages = SUPPORTED_LOCALES.map(({ tag, endonym, englishName }) => {
      const name = names.of(tag) ?? englishName;
      return {
        value: tag,
        label: endonym,
        searchText: `${name} ${englishName}`,
        ...(name.toLowerCase() !== endonym.toLowerCase() && { meta: name }),
      };
    });
    const byName = new Intl.Collator('en').compare;
    return [
      { value: 'system', label: say(text.followSystem), searchText: 'system automatic default' },
      ...languages.toSorted((one, other) => byName(one.label, other.label)),
    ];
  }, [say, locale]);
  return (
    <SearchablePicker
      label={say(text.language)}
      searchPlaceholder={say(text.searchLanguage)}
      closeLabel={say(text.closeLanguagePicker)}
      value={preference}
      entries={entries}
      onValueChange={onPreferenceChange}
      disabled={disabled}
      panelWidth={340}
    />
  );
}
