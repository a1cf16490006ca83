import { Dialog } from '@base-ui/react/dialog';
import type { ComponentProps } from 'react';
import { classNames } from '../classNames.ts';
import { Text } from '../Text.tsx';

/** Names the dialog. */
export const ModalTitle = ({ className, ...rest }: ComponentProps<'h2'>) => (
  <Dialog.Title
    render={<Text as="h2" size="headline2" weight="bold" />}
    className={classNames('zellds-modal-title', className)}
    {...rest}
  />
);

export const ModalDescription = ({ className, ...rest }: ComponentProps<'p'>) => (
  <Dialog.Description
    render={<Text as="p" color="secondary" />}
    className={classNames('zellds-modal-description', className)}
    {...rest}
  />
);

export const ModalBody = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div className={classNames('zellds-modal-body', className)} {...rest} />
);

export const PanelSurface = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div className={classNames('zellds-panel', className)} {...rest} />
);
