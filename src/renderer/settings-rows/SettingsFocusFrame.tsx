import { createContext, type ReactNode, use, useCallback, useEffect, useRef, useState } from 'react';
import type { SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { tabbableElements } from '../platform/input/tabbable.ts';
import type { SettingsFocus } from './anchors.ts';

const MARK_MS = 2000;

type Asked = Pick<SettingsFocus, 'isUnasked'>;

/** Gives the request to the setting that it names, once. */
const ClaimFocus = createContext<(anchorId: SettingsAnchorId) => Asked | null>(() => null);

/** Brings the setting that `focus` names into view and marks it, also when that setting appears only later. */
export function SettingsFocusFrame({
  focus,
  children,
}: {
  focus: SettingsFocus | null;
  children: ReactNode;
}) {
  const served = useRef<number>(undefined);
  // The same request may come as a new object each time, which must not end what it began.
  const { anchor, arrival, isUnasked } = focus ?? {};
  const claim = useCallback(
    (anchorId: SettingsAnchorId) => {
      if (anchor !== anchorId || served.current === arrival) return null;
      served.current = arrival;
      return { isUnasked };
    },
    [anchor, arrival, isUnasked],
  );
  return <ClaimFocus value={claim}>{children}</ClaimFocus>;
}

/** The attributes of the element that holds a setting. */
export function useSettingsAnchor(anchorId: SettingsAnchorId) {
  const claim = use(ClaimFocus);
  const ref = useRef<HTMLDivElement>(null);
  const [isMarked, setIsMarked] = useState(false);
  useEffect(() => {
    const request = ref.current && claim(anchorId);
    if (!ref.current || !request) return undefined;
    reveal(ref.current, request);
    setIsMarked(true);
    return holdInView(ref.current);
  }, [claim, anchorId]);
  useEffect(() => {
    if (!isMarked) return undefined;
    const timer = createDelayPolicy({ name: 'settings-focus-mark', delayMs: MARK_MS }).arm(() =>
      setIsMarked(false),
    );
    return () => timer.dispose();
  }, [isMarked]);
  return { ref, tabIndex: -1, 'data-anchor': anchorId, 'data-marked': isMarked || undefined };
}

/** Keeps the setting in view while content above it still comes in, until the user does anything. */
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

function reveal(setting: HTMLElement, { isUnasked }: Asked): void {
  setting.scrollIntoView({ block: 'center' });
  const control = tabbableElements(setting).find((element) => !element.closest('.tamb-settings-anchor-link'));
  (control instanceof HTMLElement && !isUnasked ? control : setting).focus({ preventScroll: true });
}
