import { type ReactNode, type Ref, useState } from 'react';
import './shoppingStage.css';

/** What a stage shows at the moment. The header stands out from it once it has been scrolled. */
export function ScrolledView({ ref, children }: { ref: Ref<HTMLDivElement>; children: ReactNode }) {
  const [isScrolled, setScrolled] = useState(false);
  return (
    <div
      ref={ref}
      className="tamb-shopping-view"
      data-scrolled={isScrolled || undefined}
      onScrollCapture={({ currentTarget, target }) => {
        if (!(target instanceof Element) || !currentTarget.contains(target)) return;
        // Strips of photos only scroll sideways.
        if (target.scrollHeight > target.clientHeight) setScrolled(target.scrollTop > 0);
      }}
    >
      {children}
    </div>
  );
}
