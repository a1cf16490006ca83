import type { ReactNode } from 'react';
import type { Routine } from '../../contracts/coordinator/routine.ts';
import { nextRunAfter } from '../../foundation/model/schedules/nextRun.ts';
import { readSchedule } from '../../foundation/model/schedules/schedule.ts';
import type { RoutineRef } from '../client/activity/automations.ts';
import { KitButton } from '../platform/app-kit/buttons/buttons.tsx';
import { CopyTextButton } from '../platform/app-kit/buttons/copyButtons.tsx';
import { KitText } from '../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { Viewpoint } from './schedule/describeSchedule.ts';
import { listenersOf } from './triggers/describeRoutineTrigger.ts';
import { useWebhookCredential } from './useWebhookCredential.ts';

const SHOWN_RUNS = 3;

export function RoutineDetail({
  agentId,
  routine,
  viewer,
}: {
  agentId: string;
  routine: Routine;
  viewer: Viewpoint;
}) {
  const { say, locale } = useTexts();
  const { referenceMs, timeZone } = viewer;
  const moments = new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeStyle: 'short', timeZone });
  const listeners = listenersOf(routine);
  const nextRuns = listeners.flatMap(({ type, schedule }) =>
    type === 'cron' && typeof schedule === 'string'
      ? (nextRunAfter(readSchedule(schedule), referenceMs, timeZone) ?? [])
      : [],
  );
  const hasWebhook = listeners.some(({ type }) => type === 'webhook');
  return (
    <li className="tamb-routine-detail">
      <DetailRow label={say(text.instructions)}>
        <p dir="auto">{routine.prompt}</p>
      </DetailRow>
      {nextRuns.length > 0 && (
        <DetailRow label={say(text.nextRun)}>
          {routine.isEnabled ? moments.format(Math.min(...nextRuns)) : say(text.paused)}
        </DetailRow>
      )}
      {/* A routine that was made anew under its id has another key. */}
      {hasWebhook && routine.viewerCapabilities?.canEdit !== false && (
        <WebhookCredentialRows key={routine.createdAt} agentId={agentId} automationId={routine.id} />
      )}
      {routine.runs.length > 0 && (
        <DetailRow label={say(text.recentRuns)}>
          {routine.runs.slice(0, SHOWN_RUNS).map(({ id, status, startedAt }) => (
            <p key={id}>{say(text.runLine, { time: moments.format(startedAt), status })}</p>
          ))}
        </DetailRow>
      )}
    </li>
  );
}

function DetailRow({
  label,
  hint,
  copied,
  children,
}: {
  label: string;
  hint?: string;
  copied?: string | null;
  children: ReactNode;
}) {
  const say = useTranslate();
  return (
    <div role="group" aria-label={label}>
      <KitText as="p" level="label" color="tertiary">
        {label}
      </KitText>
      <div className="tamb-routine-detail__value">
        <KitText as="div" level="body2">
          {children}
        </KitText>
        {copied && <CopyTextButton text={copied} label={say(text.copyOf, { label })} />}
      </div>
      {hint && (
        <KitText as="p" level="label" color="tertiary">
          {hint}
        </KitText>
      )}
    </div>
  );
}

const HIDDEN_KEY = '•'.repeat(16);

function WebhookCredentialRows(routine: RoutineRef) {
  const say = useTranslate();
  const { url, key, hasFailed, retry } = useWebhookCredential(routine);
  if (hasFailed)
    return (
      <div role="alert" className="tamb-routine-detail__value">
        <KitText level="label">{say(text.credentialFailed)}</KitText>
        <KitButton size="sm" variant="secondary" onClick={retry}>
          {say(text.retry)}
        </KitButton>
      </div>
    );
  return (
    <>
      <DetailRow label={say(text.webhookUrl)} hint={say(text.webhookUrlDetail)} copied={url}>
        <bdi>{url ?? say(text.loading)}</bdi>
      </DetailRow>
      <DetailRow
        label={say(text.webhookKey)}
        hint={say(text.webhookKeyDetail, { key: '<key>' })}
        copied={key}
      >
        {key ? HIDDEN_KEY : say(url ? text.generating : text.loading)}
      </DetailRow>
    </>
  );
}
