import { type ReactNode, useEffect } from 'react';
import { SERVER_REFUSED } from '../../../../contracts/coordinator/serverReadReply.ts';
import type { TemplateExportPayload } from '../../../../contracts/host/botTemplates.ts';
import type { TemplateImportEntry } from '../../../../foundation/deeplink/templateLinks.ts';
import { usePressGuard } from '../../../../foundation/page/pressGuard.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import type { ImportAttempt } from '../../../client/templates/templateImports.ts';
import { useBotTemplateImport } from '../../../client/templates/useBotTemplate.ts';
import { failureCodes } from '../../../client/transport/failureCodes.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitNotice } from '../../../platform/app-kit/banner/KitNotice.tsx';
import {
  KitDialogAction,
  KitDialogActions,
  KitDialogActionsSpacer,
} from '../../../platform/app-kit/dialog/actions.tsx';
import { KitDialog, KitDialogBody, KitDialogTitle } from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { KitSpinner } from '../../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { BotTemplatesLink } from '../BotTemplatesLink.tsx';
import { TemplateDetails } from '../details/TemplateDetails.tsx';
import { text as shared } from '../messages.ts';
import { TemplateMark } from '../TemplateMark.tsx';
import { addBotFromTemplate } from './addBotFromTemplate.ts';
import { text } from './messages.ts';

export interface TemplateImportParams {
  shareId: string;
  importEntry: TemplateImportEntry;
}

type ImportProps = TemplateImportParams & {
  onClose(): void;
  /** Like `onClose`, for a template that no longer exists: the history must not lead back to it. */
  onCloseGone(): void;
};

const PROBLEMS = {
  'not-found': [text.notFound, text.notFoundHint],
  'access-denied': [text.denied, text.deniedHint],
  unusable: [text.unusable, text.unusableHint],
  failed: [text.failed, text.failedHint],
} as const;

/** Where a template's link leads. Anybody can send one, so neither it nor a stray key adds a Bot. */
export function TemplateImport(props: ImportProps) {
  const say = useTranslate();
  const { read, attempt, refresh, clearAttempt } = useBotTemplateImport(props.shareId);
  const found = shownValue(read);
  const problem = found?.kind === 'refused' ? found.reason : read.status === 'failed' ? 'failed' : null;
  const close = problem === 'not-found' ? props.onCloseGone : props.onClose;
  // Clears the attempt however the dialog is left, even by a step back.
  useEffect(() => clearAttempt, [clearAttempt]);
  return (
    <KitDialog
      open
      size="md"
      isAnimated
      initialFocus="first-control"
      isDismissable={attempt?.kind !== 'creating'}
      onClose={close}
    >
      {found?.kind === 'template' ? (
        <Offer key={found.expectedActiveVersion} {...props} onClose={close} shown={found} attempt={attempt} />
      ) : (
        <>
          <State title={say(problem ? PROBLEMS[problem][0] : text.opening)}>
            {problem ? say(PROBLEMS[problem][1]) : <KitSpinner size="sm" />}
          </State>
          <KitDialogActions>
            <BotTemplatesLink />
            <KitDialogActionsSpacer />
            <KitDialogAction onClick={close}>{say(text.close)}</KitDialogAction>
            {problem === 'failed' && (
              <KitDialogAction variant="primary" onClick={refresh}>
                {say(shared.tryAgain)}
              </KitDialogAction>
            )}
          </KitDialogActions>
        </>
      )}
    </KitDialog>
  );
}

const State = ({ title, children }: { title: string; children: ReactNode }) => (
  <KitDialogBody>
    <div className="tamb-template-details__state" role="status">
      <KitDialogTitle>{title}</KitDialogTitle>
      <KitText level="body2" color="tertiary">
        {children}
      </KitText>
    </div>
  </KitDialogBody>
);

const asksForAnotherLook = (error: unknown) =>
  error instanceof ClientError &&
  [SERVER_REFUSED, failureCodes.templateAutoOpenRefused].includes(error.failure.code);

function Offer({
  shown,
  attempt,
  importEntry,
  onClose,
}: Omit<ImportProps, 'onCloseGone'> & { shown: TemplateExportPayload; attempt: ImportAttempt | undefined }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const client = useClient();
  const template = { ...shown.view, instructions: shown.instructions };
  const isCreating = attempt?.kind === 'creating';
  // A link can bring this up under a pointer that is about to click something else.
  const { ref, accepts } = usePressGuard({ about: shown });

  async function add() {
    const agentId = await addBotFromTemplate(client, {
      shown,
      // A second try is the user's own decision, however the first began.
      importEntry: attempt ? 'chat_link' : importEntry,
      onSetupFailed: () => showToast({ kind: 'error', text: say(text.setupFailed, { name: template.name }) }),
    });
    if (agentId === null) return;
    onClose();
    client.launcher.close();
    client.desktopWindow.ingestFocusAgent({ id: agentId });
  }

  const note =
    attempt?.kind === 'failed' ? (
      <KitNotice
        role="alert"
        sentiment="danger"
        title={say(asksForAnotherLook(attempt.error) ? text.lookAgain : text.addFailed)}
      />
    ) : (
      <KitText as="p" level="label" color="tertiary">
        {say(text.caution)}
      </KitText>
    );
  return (
    <>
      <TemplateDetails
        template={template}
        mark={<TemplateMark template={template} isMarkLive />}
        note={note}
      />
      <KitDialogActions>
        <BotTemplatesLink />
        <KitDialogActionsSpacer />
        <KitDialogAction variant="ghost" disabled={isCreating} onClick={onClose}>
          {say(text.cancel)}
        </KitDialogAction>
        <KitDialogAction
          ref={ref}
          variant="primary"
          isPending={isCreating}
          onClick={(press) => accepts(press) && void add()}
        >
          {say(isCreating ? text.adding : text.add)}
        </KitDialogAction>
      </KitDialogActions>
    </>
  );
}
