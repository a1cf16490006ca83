import type { ElementProps } from '../text/KitText.tsx';
import { KitText } from '../text/KitText.tsx';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import './KitInput.css';

export const KitInput = ({ type = 'text', className, style, ...attributes }: ElementProps<'input'>) => (
  <KitText
    as="input"
    type={type}
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-kit-input', className, style })}
  />
);
