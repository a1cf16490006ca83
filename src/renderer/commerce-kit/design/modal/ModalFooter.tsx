import type { ComponentProps, ReactNode } from 'react';
import { classNames } from '../classNames.ts';
import { useMergedRefs } from '../mergeRefs.ts';
import { AnimatedContent } from './AnimatedContent.tsx';
import { useSurfaceSizeVariable } from './surfaceSize.ts';

/** Stays in view while the rest scrolls. */
export const ModalFooter = ({ className, children, ref, ...rest }: ComponentProps<'footer'>) => (
  <AnimatedContent outerClassName="zellds-modal-footer-place">
    <footer
      ref={useMergedRefs(useSurfaceSizeVariable('--zell-modal-footer-h'), ref)}
      data-slot="zellds-modal-footer"
      className={classNames('zellds-modal-footer', className)}
      {...rest}
    >
      {children}
    </footer>
  </AnimatedContent>
);

type Direction = 'row' | 'column' | 'row-reverse' | 'column-reverse';

export interface ModalFooterActionsProps extends ComponentProps<'div'> {
  desktopDirection?: Direction;
  /** In a narrow window. */
  mobileDirection?: Direction;
}

export const ModalFooterActions = ({
  desktopDirection = 'row',
  mobileDirection = 'column',
  className,
  ...rest
}: ModalFooterActionsProps) => (
  <div
    data-slot="zellds-modal-footer-actions"
    data-desktop={desktopDirection}
    data-mobile={mobileDirection}
    className={classNames('zellds-modal-footer-actions', className)}
    {...rest}
  />
);

/** A control that floats at the corner of the dialog. */
export function ModalCorner({ children }: { children?: ReactNode }) {
  return <div className="zellds-modal-corner">{children}</div>;
}
