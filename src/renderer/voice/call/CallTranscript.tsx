import { type UIEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { OngoingCall } from '../../client/speech/calls/callSnapshot.ts';
import type { CallTurn } from '../../client/speech/calls/callTalk.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { prefersReducedMotion } from '../../platform/motion/reducedMotion.ts';
import { text } from './messages.ts';
import { liveRevealTarget } from './spokenTurn.ts';
import { advanceFlowingReveal, firstReveal } from './wordReveal.ts';

/** A text whose new words come in one after the other. */
function FlowingTranscriptText({ text: words, live }: { text: string; live: boolean }) {
  const { locale } = useTexts();
  const [reveal, setReveal] = useState(() => firstReveal(words, locale));
  const next = advanceFlowingReveal(reveal, words, locale, !live);
  if (next !== reveal) setReveal(next);
  if (prefersReducedMotion()) return words;
  return (
    <span data-flowing-text>
      {next.tokens.map(({ text: word, generation, delayMs, animate }, index) => (
        <span
          key={`${generation}/${index}`}
          data-arrives={animate || undefined}
          style={animate ? { animationDelay: `${delayMs}ms` } : undefined}
        >
          {word}
        </span>
      ))}
    </span>
  );
}

export interface VoiceCallTranscriptTurnProps {
  turn: CallTurn;
  reveal?: 'instant' | 'flowing';
  live?: boolean;
  nest?: 'overlay' | 'card';
}

const VoiceCallTranscriptTurn = ({
  turn,
  reveal = 'instant',
  live = false,
  nest = 'overlay',
}: VoiceCallTranscriptTurnProps) => (
  <p dir="auto" data-nest={nest} data-speaker={turn.speaker} data-transcript-reveal={reveal}>
    {reveal === 'flowing' ? <FlowingTranscriptText text={turn.text} live={live} /> : turn.text}
  </p>
);

/** This near to the end still counts as there. */
const PIN_PX = 24;

/** What both say, as it is said. It follows the newest words unless the reader has scrolled up. */
export function VoiceCallTranscript({ call }: { call: OngoingCall }) {
  const { say } = useTexts();
  const log = useRef<HTMLDivElement>(null);
  const [isPinned, setPinned] = useState(true);
  const [isScrolled, setScrolled] = useState(false);
  const { turns, phase, activity } = call;
  const target = liveRevealTarget(phase, activity, isPinned, turns);
  // What was said before the panel opened stands there at once.
  const [firstNew] = useState(turns.length);

  useLayoutEffect(() => {
    if (isPinned && log.current) log.current.scrollTop = log.current.scrollHeight;
  }, [isPinned, turns]);
  useEffect(() => {
    const { current: element } = log;
    if (!element) return;
    // A narrower window breaks the lines anew.
    const resizes = new ResizeObserver(() => {
      if (isPinned) element.scrollTop = element.scrollHeight;
    });
    resizes.observe(element);
    return () => resizes.disconnect();
  }, [isPinned]);

  const follow = ({ currentTarget: { scrollHeight, scrollTop, clientHeight } }: UIEvent) => {
    setPinned(scrollHeight - scrollTop - clientHeight < PIN_PX);
    setScrolled(scrollTop > 0);
  };
  return (
    <div
      ref={log}
      role="log"
      aria-label={say(text.transcript)}
      // Words that grow would be read again and again; the Bot's voice is heard anyway.
      aria-live="off"
      // Scrolls by keyboard.
      tabIndex={0}
      className="tamb-voice-call__transcript"
      data-scrolled={isScrolled || undefined}
      data-stale={phase === 'reconnecting' || undefined}
      data-voice-call-autoscroll={isPinned ? 'on' : 'off'}
      onScroll={follow}
    >
      {turns.length === 0 && <span className="tamb-voice-call__empty">{say(text.emptyTranscript)}</span>}
      {turns.map((turn, index) => (
        <VoiceCallTranscriptTurn
          key={turn.id}
          turn={turn}
          reveal={index >= firstNew ? 'flowing' : 'instant'}
          live={target.kind === 'live-talking' && target.turnId === turn.id}
        />
      ))}
    </div>
  );
}
