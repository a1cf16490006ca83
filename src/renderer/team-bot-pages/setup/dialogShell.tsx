import { createContext, type ReactNode, use, useState } from 'react';
import { createPortal } from 'react-dom';
import { UnsavedContext, useUnsavedGuard } from '../../client/notices/unsavedGuard.ts';
import { KitDialogActions } from '../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialogBody,
  KitDialogClose,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitSheet } from '../../platform/app-kit/dialog/KitSheet.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import './dialogShell.css';
import { text } from './messages.ts';
import { backMark, usePaneFocus } from './usePaneFocus.ts';

/** The bar under what scrolls, for the buttons of a pane. Null outside of a setup dialog, and until the bar is there. */
export const SetupActionsHostContext = createContext<HTMLElement | null>(null);

interface SetupDialogProps {
  /** Names the dialog where no header does. */
  label?: string;
  onClose(): void;
  children: ReactNode;
}

/** The frame of each dialog in which a team Bot is set up. Its panes take turns within it. Asks before it drops typed text. */
export function SetupDialog({ label, onClose, children }: SetupDialogProps) {
  const { notes, close } = useUnsavedGuard(onClose);
  const paneFocus = usePaneFocus();
  const [actionsHost, setActionsHost] = useState<HTMLElement | null>(null);
  return (
    <KitSheet open variant="form" aria-label={label} onClose={close}>
      <UnsavedContext value={notes}>
        <div {...paneFocus} role="presentation" className="tamb-setup-shell">
          <SetupActionsHostContext value={actionsHost}>{children}</SetupActionsHostContext>
          <div ref={setActionsHost} className="tamb-setup-shell__actions" />
        </div>
      </UnsavedContext>
    </KitSheet>
  );
}

interface SetupHeaderProps {
  /** Names the dialog. Left out above a page that has a head of its own. */
  title?: ReactNode;
  description?: ReactNode;
  /** Leads to the pane before this one. */
  back?: SetupBackButtonProps | null;
}

export const SetupHeader = ({ title, description, back }: SetupHeaderProps) => (
  <KitDialogHeader>
    <div className="tamb-setup-shell__header">
      {back && <SetupBackButton {...back} />}
      <div>
        {title && (
          <KitDialogTitle>
            <bdi>{title}</bdi>
          </KitDialogTitle>
        )}
        {description && (
          <KitDialogDescription size="md" color="secondary" dir="auto">
            {description}
          </KitDialogDescription>
        )}
      </div>
    </div>
    <KitDialogClose />
  </KitDialogHeader>
);

export interface SetupBackButtonProps {
  /** Where it leads; “Back” unless told. */
  label?: string;
  onBack(): void;
}

function SetupBackButton({ label, onBack }: SetupBackButtonProps) {
  const say = useTranslate();
  return (
    <IconButton
      {...backMark}
      icon="chevron-left"
      variant="ghost"
      rounded
      size="md"
      aria-label={label ?? say(text.back)}
      onClick={onBack}
    />
  );
}

/** The part of a dialog that scrolls. */
export const SetupBody = ({ children }: { children: ReactNode }) => (
  <KitDialogBody>
    <div className="tamb-setup-shell__body">{children}</div>
  </KitDialogBody>
);

/** The head of a page within the body, such as that of one plugin. */
export const SetupPageHeader = (props: { mark?: ReactNode; title: string; description?: ReactNode }) => (
  <header className="tamb-setup-shell__page">
    {props.mark}
    <KitText as="h3" level="heading3" weight="medium">
      <bdi>{props.title}</bdi>
    </KitText>
    {props.description && (
      <KitText as="p" level="body2" color="secondary" dir="auto">
        {props.description}
      </KitText>
    )}
  </header>
);

/** Puts a pane's buttons into the bar, from wherever in the pane they are drawn. */
export function SetupActions({ children }: { children: ReactNode }) {
  const host = use(SetupActionsHostContext);
  return host && createPortal(<KitDialogActions>{children}</KitDialogActions>, host);
}
