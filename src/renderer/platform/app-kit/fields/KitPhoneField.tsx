import { type KeyboardEvent, type ReactNode, useMemo } from 'react';
import { countryOptions } from '../../../../foundation/model/postal/countries.ts';
import { useTexts } from '../../messages/useTranslate.ts';
import { callingCodeOf, isKnownRegion } from './callingCodes.ts';
import { KitSearchedChoice } from './KitSearchedChoice.tsx';
import { text } from './messages.ts';

interface KitPhoneFieldProps {
  label: string;
  /** Empty while none is known. */
  region: string;
  disabled: boolean;
  onRegionChange(region: string): void;
  /** The number's input. */
  children: ReactNode;
}

/** No country begins with a digit, so a digit that is typed here is meant for the number. */
function typeIntoNumber(event: KeyboardEvent) {
  if (!(event.target instanceof HTMLButtonElement) || !/^[\d+(]$/.test(event.key)) return;
  if (event.ctrlKey || event.metaKey || event.altKey) return;
  event.stopPropagation();
  event.currentTarget.querySelector<HTMLInputElement>('input:not([aria-hidden])')?.focus();
}

export function KitPhoneField({ label, region, disabled, onRegionChange, children }: KitPhoneFieldProps) {
  const { say, locale } = useTexts();
  const regions = useMemo(
    () =>
      countryOptions(locale)
        .filter(({ value }) => isKnownRegion(value))
        .map(({ value, label: name }) => ({ value, label: `${name} +${callingCodeOf(value)}` })),
    [locale],
  );
  return (
    <div className="tamb-kit-phone" onKeyDownCapture={typeIntoNumber}>
      <KitSearchedChoice
        label={say(text.callingCode, { label })}
        options={regions}
        value={region}
        shown={region && `${region} +${callingCodeOf(region)}`}
        placeholder="+"
        disabled={disabled}
        onChange={onRegionChange}
      />
      {children}
    </div>
  );
}
