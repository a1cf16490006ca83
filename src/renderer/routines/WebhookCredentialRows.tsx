import { useEffect, useRef, useState } from 'react';
import type { WebhookField } from '../../foundation/model/bots/agentPane.ts';
import type { RoutineRef } from '../client/activity/runFlights.ts';
import { useClient } from '../client/useClient.tsx';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { AutomationDetailRow } from './AutomationDetailRow.tsx';
import { text } from './messages.ts';
import { useAutomationWebhookCredential } from './useAutomationWebhookCredential.ts';

const HIDDEN_KEY = '•'.repeat(16);
const headerOf = (key: string) => `Authorization: Bearer ${key}`;

/** Gives the ref for the field that a link pointed at, and focuses that field once for each link. */
function useLinkedField() {
  const { opened } = useClient().automations;
  const target = useStoreSelector(opened, (routine) => routine?.target);
  const field = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!target) return;
    // Waits for the pane, which moves the focus itself as it opens.
    const frame = requestAnimationFrame(() => {
      field.current?.setAttribute('tabindex', '-1');
      field.current?.focus();
      opened.update((routine) => routine && { ...routine, target: undefined });
    });
    return () => cancelAnimationFrame(frame);
  }, [opened, target]);
  return (name: WebhookField) => (name === target ? field : undefined);
}

/** The key is never drawn: it leaves the page only by the clipboard. */
export function WebhookCredentialRows(routine: RoutineRef) {
  const say = useTranslate();
  const { url, key, hasFailed, retry } = useAutomationWebhookCredential(routine);
  const refOf = useLinkedField();
  if (hasFailed)
    return (
      <div role="alert" className="tamb-routine-detail__value">
        <KitText level="label">{say(text.credentialFailed)}</KitText>
        <Button size="sm" variant="secondary" onClick={retry}>
          {say(text.retry)}
        </Button>
      </div>
    );
  const awaited = say(url ? text.generating : text.loading);
  return (
    <>
      <AutomationDetailRow
        ref={refOf('webhook-url')}
        label={say(text.webhookUrl)}
        hint={say(text.webhookUrlDetail)}
        copied={url}
      >
        <bdi>{url ?? awaited}</bdi>
      </AutomationDetailRow>
      <AutomationDetailRow
        ref={refOf('webhook-key')}
        label={say(text.webhookKey)}
        hint={say(text.webhookKeyDetail)}
        copied={key}
      >
        {key ? HIDDEN_KEY : awaited}
      </AutomationDetailRow>
      <AutomationDetailRow
        ref={refOf('webhook-header')}
        label={say(text.webhookHeader)}
        hint={say(text.webhookHeaderDetail, { key: '<key>' })}
        copied={key && headerOf(key)}
      >
        <bdi>{key ? headerOf(HIDDEN_KEY) : awaited}</bdi>
      </AutomationDetailRow>
      {key && <WebhookTest {...routine} />}
    </>
  );
}

/** Sends a test call. If it arrives, it shows among the recent runs. */
function WebhookTest(routine: RoutineRef) {
  const say = useTranslate();
  const { automations } = useClient();
  const [phase, setPhase] = useState<'idle' | 'sending' | 'failed'>('idle');
  function send() {
    if (phase === 'sending') return;
    setPhase('sending');
    automations.runWebhook(routine).then(
      () => setPhase('idle'),
      () => setPhase('failed'),
    );
  }
  return (
    <div className="tamb-routine-detail__test">
      <Button size="sm" variant="secondary" aria-busy={phase === 'sending'} onClick={send}>
        {say(text.testWebhook)}
      </Button>
      {phase === 'failed' && (
        <KitText as="p" level="label" role="alert">
          {say(text.testFailed)}
        </KitText>
      )}
    </div>
  );
}
