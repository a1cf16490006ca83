import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import './KitTimestamp.css';
import { type ElementProps, KitText } from './KitText.tsx';

/** Says when something was. With `dateTime`, machines can read it too. */
export function KitTimestamp({ dateTime, className, style, ...attributes }: ElementProps<'time'>) {
  const look = { ...attributes, ...composeStyle({ rootClass: 'tamb-kit-timestamp', className, style }) };
  return dateTime ? (
    <KitText as="time" level="label" {...look} dateTime={dateTime} />
  ) : (
    <KitText as="div" level="label" {...(look as ElementProps<'div'>)} />
  );
}
