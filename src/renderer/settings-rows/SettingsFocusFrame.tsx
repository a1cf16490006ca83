import { createContext, type ReactNode, use, useCallback, useEffect, useRef, useState } from 'react';
import { realClock } from '../../foundation/clock.ts';
import type { SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { tabbableElements } from '../platform/input/tabbable.ts';
import type { SettingsFocus } from './anchors.ts';

const MARK_MS = 2000;

/** Answers true to the setting that was asked for, once for each request. */
const ClaimFocus = createContext<(anchorId: SettingsAnchorId) => boolean>(() => false);

/** Brings the setting that `focus` names into view and marks it, also when that setting appears only later. */
export function SettingsFocusFrame({
  focus,
  children,
}: {
  focus: SettingsFocus | null;
  children: ReactNode;
}) {
  const served = useRef<number>(null);
  const claim = useCallback(
    (anchorId: SettingsAnchorId) => {
      if (focus?.anchor !== anchorId || served.current === focus.arrival) return false;
      served.current = focus.arrival;
      return true;
    },
    [focus],
  );
  return <ClaimFocus value={claim}>{children}</ClaimFocus>;
}

/** The attributes of the element that holds a setting. */
export function useSettingsAnchor(anchorId: SettingsAnchorId) {
  const claim = use(ClaimFocus);
  const ref = useRef<HTMLDivElement>(null);
  const [isMarked, setIsMarked] = useState(false);
  useEffect(() => {
    if (!ref.current || !claim(anchorId)) return;
    reveal(ref.current);
    setIsMarked(true);
  }, [claim, anchorId]);
  useEffect(() => {
    if (!isMarked) return undefined;
    const timer = realClock.schedule(MARK_MS, () => setIsMarked(false));
    return () => timer.dispose();
  }, [isMarked]);
  return { ref, tabIndex: -1, 'data-anchor': anchorId, 'data-marked': isMarked || undefined };
}

function reveal(setting: HTMLElement): void {
  setting.scrollIntoView({ block: 'center' });
  const control = tabbableElements(setting).find((element) => !element.closest('.tamb-settings-anchor-link'));
  (control instanceof HTMLElement ? control : setting).focus({ preventScroll: true });
}
