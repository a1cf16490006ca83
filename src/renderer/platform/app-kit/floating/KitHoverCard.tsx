import { PreviewCard, type PreviewCardProps } from '../../ui-kit/floating/PreviewCard.tsx';
import { PreviewCardLayer } from '../../ui-kit/floating/PreviewCardLayer.tsx';

export interface KitHoverCardProps extends Omit<PreviewCardProps, 'ariaLabel'> {
  'aria-label': string;
}

/** More about an element, while the pointer rests on it. */
export const KitHoverCard = ({ 'aria-label': label, ...props }: KitHoverCardProps) => (
  <PreviewCard placement="top-start" {...props} ariaLabel={label} />
);

export { KitHoverCard as HoverCard };

/** Many elements that share one card, which moves from one to the next. */
export const PreviewHoverGroup = PreviewCardLayer;
