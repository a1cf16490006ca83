import type { ReactNode } from 'react';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { CopyLinkButton } from '../../platform/app-kit/buttons/copyButtons.tsx';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { text } from './messages.ts';
import './workspaceApp.css';

export interface AppNoteProps {
  icon: IconName;
  tone?: 'yellow' | 'red';
  role?: 'status' | 'alert';
  level?: 'label';
  children: ReactNode;
}

/** One line of what there is to know at a step. */
export const AppNote = ({ icon, tone, role, level, children }: AppNoteProps) => (
  <KitText
    as="p"
    className="tamb-app-note"
    {...(level && { level })}
    color={tone === 'red' ? 'red' : 'secondary'}
    role={role}
  >
    <Icon name={icon} size="sm" data-tone={tone} />
    <span>{children}</span>
  </KitText>
);

export const AppWaitingNote = ({ children }: { children: ReactNode }) => (
  <KitText as="p" className="tamb-app-note" color="secondary" role="status">
    <KitSpinner size={18} />
    <span>{children}</span>
  </KitText>
);

/** What went wrong, and where there is help. */
export const AppProblem = ({
  advice,
  help,
  children,
}: {
  advice?: ReactNode;
  help: ReactNode;
  children: ReactNode;
}) => (
  <>
    <AppNote icon="exclamation-circle" tone="red" role="alert">
      {children}
    </AppNote>
    {advice && <AppNote icon="info">{advice}</AppNote>}
    <AppNote icon="question-circle">{help}</AppNote>
  </>
);

/** An address to take elsewhere. Whoever goes into the field has all of it selected. */
export const AppLinkField = (props: { url: string; label: string; copyLabel: string }) => (
  <div className="tamb-app-link-field">
    <KitInput
      aria-label={props.label}
      dir="ltr"
      readOnly
      value={props.url}
      onFocus={({ currentTarget }) => currentTarget.select()}
      // A press puts the cursor into the field after it has the focus.
      onClick={({ currentTarget }) => currentTarget.select()}
    />
    <CopyLinkButton url={props.url} label={props.copyLabel} />
  </div>
);

/** When the admins were asked. */
export function AppRequestFiledNote({ filedAtMs }: { filedAtMs: number }) {
  const { say, locale } = useTexts();
  return (
    <AppNote icon="clock" tone="yellow" role="status">
      {say(text.requestFiled, { date: dateText(filedAtMs, 'date', locale) })}
    </AppNote>
  );
}

const HELP_PAGES = `${outsideAddresses.website}/orvo-bot/help`;

/** Within a note's sentence. */
export const AppNoteButton = ({ onPress, children }: { onPress(): void; children?: ReactNode }) => (
  <button type="button" className="tamb-app-note__link" onClick={onPress}>
    {children}
  </button>
);

/** Leads from a note to a page of the help on the website. */
export function AppHelpLink({ page, children }: { page: string; children?: ReactNode }) {
  const openLink = useLinkOpener();
  return <AppNoteButton onPress={() => openLink(`${HELP_PAGES}/${page}`)}>{children}</AppNoteButton>;
}
