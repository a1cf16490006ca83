import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import './KitTimestamp.css';
import { type ElementProps, KitText } from './KitText.tsx';

/** When something was, for people, and with `dateTime` for machines. */
export function KitTimestamp({ dateTime, className, style, ...attributes }: ElementProps<'time'>) {
  const look = { ...attributes, ...composeStyle({ rootClass: 'tamb-kit-timestamp', className, style }) };
  return dateTime ? (
    <KitText as="time" level="label" {...look} dateTime={dateTime} />
  ) : (
    <KitText as="div" level="label" {...(look as ElementProps<'div'>)} />
  );
}
