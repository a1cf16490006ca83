import { createContext, type ReactNode, use, useEffect, useMemo, useRef, useState } from 'react';
import { realClock } from '../../foundation/clock.ts';
import type { SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { tabbableElements } from '../platform/input/tabbable.ts';
import type { SettingsFocus } from './anchors.ts';

const MARK_MS = 2000;

interface FocusRequest {
  arrival: number | undefined;
  /** Gives the request to the setting that it names, once. */
  claim(anchorId: SettingsAnchorId): SettingsFocus | null;
}

const FocusRequestContext = createContext<FocusRequest>({ arrival: undefined, claim: () => null });

/** Brings the setting that `focus` names into view and marks it, also when that setting appears only later. */
export function SettingsFocusFrame({
  focus,
  children,
}: {
  focus: SettingsFocus | null;
  children: ReactNode;
}) {
  const served = useRef<number>(null);
  const request = useMemo(
    (): FocusRequest => ({
      arrival: focus?.arrival,
      claim(anchorId) {
        if (focus?.anchor !== anchorId || served.current === focus.arrival) return null;
        served.current = focus.arrival;
        return focus;
      },
    }),
    [focus],
  );
  return <FocusRequestContext value={request}>{children}</FocusRequestContext>;
}

/** The attributes of the element that holds a setting. */
export function useSettingsAnchor(anchorId: SettingsAnchorId) {
  const { arrival, claim } = use(FocusRequestContext);
  const ref = useRef<HTMLDivElement>(null);
  /** The arrival of the request that marks it. The next one takes the mark along. */
  const [marked, setMarked] = useState<number>();
  useEffect(() => {
    const request = ref.current && claim(anchorId);
    if (!ref.current || !request) return undefined;
    reveal(ref.current, request);
    setMarked(request.arrival);
    return holdInView(ref.current);
  }, [claim, anchorId]);
  useEffect(() => {
    if (marked === undefined) return undefined;
    const timer = realClock.schedule(MARK_MS, () => setMarked(undefined));
    return () => timer.dispose();
  }, [marked]);
  const isMarked = marked !== undefined && marked === arrival;
  return { ref, tabIndex: -1, 'data-anchor': anchorId, 'data-marked': isMarked || undefined };
}

/** What is read above it only now would push it out of sight. Once the user does anything, it stays where it is. */
function holdInView(setting: HTMLElement): () => void {
  const growth = new ResizeObserver(() => setting.scrollIntoView({ block: 'center' }));
  for (let around = setting.parentElement; around; around = around.parentElement) growth.observe(around);
  const letGo = () => growth.disconnect();
  const ended = new AbortController();
  for (const sign of ['wheel', 'pointerdown', 'keydown'])
    window.addEventListener(sign, letGo, { signal: ended.signal, passive: true });
  return () => {
    letGo();
    ended.abort();
  };
}

function reveal(setting: HTMLElement, { isUnasked }: SettingsFocus): void {
  setting.scrollIntoView({ block: 'center' });
  const control = tabbableElements(setting).find((element) => !element.closest('.tamb-settings-anchor-link'));
  (control instanceof HTMLElement && !isUnasked ? control : setting).focus({ preventScroll: true });
}
