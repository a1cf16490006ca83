import type { SyntheticEvent } from 'react';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { KitSystemEventLabel } from '../../../platform/app-kit/text/systemEvent.tsx';
import { formatRelativeTime } from '../../../platform/messages/relativeTime.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { type ChannelSource, ChannelSourceIcon } from '../pieces/ChannelSourceIcon.tsx';
import { TranscriptRowFrame } from '../shell/TranscriptRowFrame.tsx';
import { text } from './messages.ts';
import './systemEvents.css';

export interface CloudAgentWake {
  source: ChannelSource;
  url?: string;
  atMs?: number;
}

const sourceNames = { slack: 'Slack', github: 'GitHub', linear: 'Linear', stellun: 'Stellun' };

/** Shown above a cloud agent's turn that something outside has started. */
export function CloudAgentWakeRow({ wake }: { wake: CloudAgentWake }) {
  const texts = useTexts();
  const nowMs = useNowMs();
  const openLink = useLinkOpener();
  const { source, url, atMs } = wake;
  return (
    <TranscriptRowFrame isInsideRow data-cloud-agent-wake-row={source}>
      <CloudAgentWakeLabel wake={wake} onOpen={url ? () => openLink(url) : undefined} />
      {atMs !== undefined && (
        <KitSystemEventLabel tone="tertiary">
          {formatRelativeTime(texts, atMs, { nowMs })}
        </KitSystemEventLabel>
      )}
    </TranscriptRowFrame>
  );
}

function CloudAgentWakeLabel({ wake, onOpen }: { wake: CloudAgentWake; onOpen?: () => void }) {
  const texts = useTexts();
  const { say } = texts;
  const { source, url, atMs } = wake;
  const words = source === 'unknown' ? say(text.woken) : say(text.wokenBy, { source: sourceNames[source] });
  const open = (event: SyntheticEvent) => {
    event.stopPropagation();
    onOpen?.();
  };
  return (
    <KitSystemEventLabel className="tamb-cloud-agent-wake" data-cloud-agent-wake={source}>
      <ChannelSourceIcon source={source} />
      {onOpen ? (
        <span
          role="link"
          tabIndex={0}
          title={url}
          onClick={open}
          onKeyDown={(event) => event.key === 'Enter' && open(event)}
        >
          {words}
        </span>
      ) : (
        words
      )}
      {atMs !== undefined && <span aria-hidden>·</span>}
    </KitSystemEventLabel>
  );
}
