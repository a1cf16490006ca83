import { Children, Fragment, isValidElement, type ReactNode, useContext } from 'react';
import { KitDivider } from './KitDivider.tsx';
import './KitList.css';
import { SurfaceContext } from './surfaceContext.ts';

export interface KitListProps {
  children: ReactNode;
  label?: string;
  role?: 'list' | 'listbox' | 'group' | 'radiogroup';
  /** What the rows begin with. */
  layout?: 'text' | 'media';
  /** Draws lines between the rows even in a card, which has none by default. */
  divided?: boolean;
}

export function KitList({ children, label, role, layout = 'text', divided = false }: KitListProps) {
  const isInCard = useContext(SurfaceContext) === 'elevated';
  const isDivided = !isInCard || divided;
  return (
    <div
      className="tamb-kit-list"
      aria-label={label}
      role={role}
      data-layout={layout}
      data-flat={isInCard || undefined}
    >
      {Children.toArray(children).map((item, index) => (
        // With its own key, a row stays as it is when others are added before it.
        <Fragment key={isValidElement(item) ? item.key : index}>
          {index > 0 && isDivided && <KitDivider />}
          {item}
        </Fragment>
      ))}
    </div>
  );
}
