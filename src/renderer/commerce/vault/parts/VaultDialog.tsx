import { type ReactNode, useEffect, useId, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { SaveRunner } from '../../../client/actions/useSingleFlightSave.ts';
import { useUnsavedGuard } from '../../../client/notices/unsavedGuard.ts';
import {
  KitDialogAction,
  KitDialogActions,
  KitDialogActionsSpacer,
} from '../../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogClose,
  KitDialogHeader,
  type KitDialogProps,
  KitDialogTitle,
} from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useFocusForRetry } from '../../../platform/behaviours/useFocusForRetry.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import '../../forms/controls/controls.css';
import { text } from './messages.ts';
import './vaultDialog.css';

interface VaultDialogProps extends Pick<KitDialogProps, 'initialFocus' | 'variant'> {
  /** Stands before the title. */
  leading?: ReactNode;
  title: string;
  /** Something is being saved or removed: nothing closes the dialog. */
  isBusy?: boolean;
  /** A Bot or a web page opened it, perhaps while the user types: no key may press a button. */
  isUnasked?: boolean;
  /** A press beside it would throw away what was typed. */
  holdsInput?: boolean;
  /** It holds something that isn't saved, and asks before it closes. */
  isTyped?: boolean;
  onClose(): void;
  /** `VaultDialogFace` or `ItemForm`. */
  children: ReactNode;
}

/** The frame of every dialog that the vault opens. */
export function VaultDialog({
  leading,
  title,
  isBusy = false,
  isUnasked = false,
  holdsInput = false,
  isTyped = false,
  initialFocus,
  onClose,
  children,
  ...dialog
}: VaultDialogProps) {
  const surface = useRef<HTMLDivElement>(null);
  const { notes, close } = useUnsavedGuard(onClose);
  useEffect(() => notes.noteUnsaved(isTyped), [notes, isTyped]);
  return (
    <KitDialog
      {...dialog}
      open
      ref={surface}
      className={holdsInput ? 'tamb-vault-form' : undefined}
      initialFocus={isUnasked ? surface : initialFocus}
      isDismissable={!isBusy}
      disablePointerDismissal={holdsInput || isBusy}
      onClose={holdsInput ? close : onClose}
    >
      <KitDialogHeader>
        <KitDialogTitle>
          <span className="tamb-vault-title">
            {leading}
            <span>{title}</span>
          </span>
        </KitDialogTitle>
      </KitDialogHeader>
      {children}
      <KitDialogClose disabled={isBusy} />
    </KitDialog>
  );
}

interface FaceProps {
  /** A quiet line under the content. */
  note?: ReactNode;
  actions: ReactNode;
  children: ReactNode;
}

export const VaultDialogFace = ({ note, actions, children }: FaceProps) => (
  <>
    <KitDialogBody>
      {children}
      {note && (
        <KitText as="p" level="label" color="tertiary" className="tamb-vault-note">
          {note}
        </KitText>
      )}
    </KitDialogBody>
    <KitDialogActions>{actions}</KitDialogActions>
  </>
);

export const DetailList = ({ children }: { children: ReactNode }) => (
  <dl className="tamb-vault-details">{children}</dl>
);

interface DetailRowProps {
  term: string;
  /** Controls at its end. */
  trailing?: ReactNode;
  children: ReactNode;
}

export const DetailRow = ({ term, trailing, children }: DetailRowProps) => (
  <div>
    <KitText as="dt" level="label" color="tertiary">
      {term}
    </KitText>
    <dd>{children}</dd>
    {trailing}
  </div>
);

interface ItemFormProps {
  label: string;
  saving: Pick<SaveRunner, 'isSaving' | 'error'>;
  saveLabel?: string;
  /** A `RemoveButton`. */
  removal?: ReactNode;
  onSubmit(): void;
  onCancel(): void;
  children: ReactNode;
}

/**
 * The fields scroll above a footer that stays. If the submitted form has mistakes, the first field with one gets the
 * focus.
 */
export function ItemForm({
  label,
  saving: { isSaving, error },
  saveLabel,
  removal,
  onSubmit,
  onCancel,
  children,
}: ItemFormProps) {
  const say = useTranslate();
  const id = useId();
  useFocusForRetry(isSaving);
  return (
    <>
      <KitDialogBody>
        <form
          id={id}
          className="tamb-form-fields"
          aria-label={label}
          autoComplete="off"
          noValidate
          onSubmit={(event) => {
            // The browser's own submission would put the values into the page's address.
            event.preventDefault();
            const form = event.currentTarget;
            flushSync(onSubmit);
            form.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
          }}
        >
          {children}
        </form>
      </KitDialogBody>
      {error && (
        <KitText as="p" role="alert" color="red" className="tamb-vault-failure">
          {error}
        </KitText>
      )}
      <KitDialogActions>
        {removal}
        {removal && <KitDialogActionsSpacer />}
        <KitDialogAction variant="ghost" disabled={isSaving} onClick={onCancel}>
          {say(text.cancel)}
        </KitDialogAction>
        <KitDialogAction type="submit" form={id} variant="primary" isPending={isSaving}>
          {saveLabel ?? say(text.save)}
        </KitDialogAction>
      </KitDialogActions>
    </>
  );
}

interface RemoveButtonProps {
  /** Names the item. */
  label: string;
  disabled?: boolean;
  onRemove(): void;
}

export function RemoveButton({ label, disabled, onRemove }: RemoveButtonProps) {
  const say = useTranslate();
  return (
    <KitDialogAction destructive disabled={disabled} aria-label={label} onClick={onRemove}>
      {say(text.remove)}
    </KitDialogAction>
  );
}
