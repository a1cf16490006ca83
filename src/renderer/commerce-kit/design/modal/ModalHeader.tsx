import { Dialog } from '@base-ui/react/dialog';
import type { ReactNode } from 'react';
import { useTranslation } from '../../texts/translation.tsx';
import { Button } from '../Button.tsx';
import { classNames } from '../classNames.ts';
import { ChevronLeftSmIcon, CloseMdIcon } from '../icons/icons.ts';
import { text } from '../messages.ts';
import { useSurfaceSizeVariable } from './surfaceSize.ts';

export interface ModalHeaderProps {
  titleAlign?: 'start' | 'center' | 'end';
  hideClose?: boolean;
  onBack?: (() => void) | undefined;
  className?: string;
  children?: ReactNode;
}

/** Stays in view while the rest scrolls. */
export function ModalHeader({
  titleAlign = 'start',
  hideClose = false,
  onBack,
  className,
  children,
}: ModalHeaderProps) {
  const { t } = useTranslation();
  return (
    <header
      ref={useSurfaceSizeVariable('--zell-modal-header-h')}
      className={classNames('zellds-modal-header', className)}
    >
      {onBack && (
        <Button variant="ghost" iconOnly aria-label={t(text.back)} onClick={onBack}>
          <ChevronLeftSmIcon aria-hidden className="zellds-mirrored" />
        </Button>
      )}
      {titleAlign === 'center' && !onBack && !hideClose && (
        <span aria-hidden className="zellds-modal-header-spacer" />
      )}
      <div className="zellds-modal-header-titles" data-align={onBack ? 'center' : titleAlign}>
        <div>{children}</div>
      </div>
      {!hideClose && (
        <Dialog.Close render={<Button variant="ghost" iconOnly />} aria-label={t(text.close)}>
          <CloseMdIcon aria-hidden />
        </Dialog.Close>
      )}
    </header>
  );
}
