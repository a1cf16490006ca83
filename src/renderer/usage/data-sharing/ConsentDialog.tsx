import { useEffect, useRef, useState } from 'react';
import type {
  AllowedTraining,
  DataSharingPrompt,
  DismissVia,
  TrainingOutcome,
} from '../../client/offers/dataSharing.ts';
import { useResetLimitsOffer } from '../../client/offers/useDataSharing.ts';
import { KitDialogAction, KitDialogActions } from '../../platform/app-kit/dialog/actions.tsx';
import { KitDialog, KitDialogBody, KitDialogClose } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import './dataSharing.css';
import { ConsentHeader, PrivacyNote, ResultHeader } from './headers.tsx';
import { text } from './messages.ts';
import { useDataSharingCopy } from './servedCopy.ts';

export interface ConsentDialogProps {
  prompt: DataSharingPrompt;
  /** What came of the user's consent. */
  allowed: AllowedTraining | null;
}

const viaOf: Partial<Record<string, DismissVia>> = {
  'escape-key': 'escape',
  'outside-press': 'outside_press',
};

/** Asks whether the user's data may train models, and then tells what came of it. */
export function ConsentDialog({ prompt, allowed }: ConsentDialogProps) {
  const say = useTranslate();
  const copy = useDataSharingCopy('orvo_bot_training_opt_in_upsell_copy');
  const offer = useResetLimitsOffer();
  const { noteBelowLimitPromptShown, noteResetLimitsDialogShown, noteResultShown } = offer;
  const dialog = useRef<HTMLDivElement>(null);
  const [isSaving, setSaving] = useState(false);
  const [failure, setFailure] = useState<Exclude<TrainingOutcome, 'saved'> | null>(null);

  const done = useRef<HTMLButtonElement>(null);
  const hasAnswered = allowed !== null;
  // The focus was on a button that is gone.
  useEffect(() => {
    if (hasAnswered) done.current?.focus();
  }, [hasAnswered]);
  useEffect(() => {
    if (hasAnswered) noteResultShown();
    else if (prompt === 'usage-limit') noteResetLimitsDialogShown();
    else noteBelowLimitPromptShown();
  }, [prompt, hasAnswered, noteBelowLimitPromptShown, noteResetLimitsDialogShown, noteResultShown]);

  const allow = async () => {
    setSaving(true);
    setFailure(null);
    const outcome = await offer.allowTraining(prompt);
    setSaving(false);
    if (outcome !== 'saved') setFailure(outcome);
  };
  return (
    <KitDialog
      open
      size="sm"
      isUnasked={prompt === 'below-limit'}
      ref={dialog}
      isDismissable={!isSaving}
      // It may open under the fingers of somebody who writes on, and no key of theirs may give consent.
      initialFocus={dialog}
      onOpenChange={(_, { reason }) =>
        allowed ? offer.acknowledgeAllowed() : offer.dismiss(viaOf[reason] ?? 'close')
      }
    >
      {allowed ? (
        <ResultHeader allowed={allowed} copy={copy} />
      ) : (
        <>
          <ConsentHeader prompt={prompt} copy={copy} />
          <KitDialogClose disabled={isSaving} />
          <KitDialogBody>
            <PrivacyNote copy={copy} />
            {failure && (
              <KitText as="p" color="red" role="alert">
                {say(failure === 'not-permitted' ? text.notPermitted : text.notSaved)}
              </KitText>
            )}
          </KitDialogBody>
        </>
      )}
      <KitDialogActions>
        {allowed ? (
          <KitDialogAction ref={done} variant="primary" onClick={offer.acknowledgeAllowed}>
            {say(text.done)}
          </KitDialogAction>
        ) : (
          <>
            <KitDialogAction variant="ghost" disabled={isSaving} onClick={() => offer.dismiss()}>
              {say(text.notNow)}
            </KitDialogAction>
            <KitDialogAction variant="primary" isPending={isSaving} onClick={() => void allow()}>
              {say(text.allow)}
            </KitDialogAction>
          </>
        )}
      </KitDialogActions>
    </KitDialog>
  );
}
