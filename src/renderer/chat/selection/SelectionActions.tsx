import {
  type Ref,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { createPortal } from 'react-dom';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitToolbar } from '../../platform/app-kit/buttons/KitToolbar.tsx';
import { isCommandKey } from '../../platform/input/commandKey.ts';
import { hotkeyText } from '../../platform/input/hotkeyText.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { anchorOfRange } from '../../platform/overlays/anchor.ts';
import { positionAnchoredPopup } from '../../platform/overlays/anchoredPopup.ts';
import { findOverlayLayer } from '../../platform/overlays/overlayLayer.tsx';
import '../../platform/ui-kit/floating/floatingSurface.css';
import { text } from './messages.ts';
import './selectionActions.css';
import {
  type SelectionSnapshot,
  SOURCE_LABEL_ATTRIBUTE,
  SURFACE_ATTRIBUTE,
  TOOLBAR_ATTRIBUTE,
} from './selectionSnapshot.ts';
import { trackToolbarLayer } from './toolbarLayer.ts';
import { trackSurfaceSelection } from './trackSurfaceSelection.ts';

/** How much of the surface the window's toolbar and the input dock cover. */
export interface ChromeInsets {
  /** The same object until it changes. */
  read(): { toolbarPx: number; dockPx: number };
  subscribe(fn: () => void): () => void;
}

export interface QuotedSelection {
  text: string;
  sourceLabel: string | null;
}

export interface SelectionActionsProps {
  surfaceId: string;
  chromeInsets?: ChromeInsets | undefined;
  onAddToPrompt(selection: QuotedSelection): void;
}

const uncovered = { toolbarPx: 0, dockPx: 0 };
const noInsets: ChromeInsets = { read: () => uncovered, subscribe: () => () => {} };
const GAP_PX = 6;

/** Flights, places and the like are buttons in their cards, and those aren't copied. The number of a note is no card. */
const CARD = '[data-find-skip="card"]:not(span, sup)';

/** The text that copying gives, since messages copy formulas, tables and links in their own way. */
function quotedTextOf({ surface, range }: SelectionSnapshot): string {
  const clipboardData = new DataTransfer();
  const holdsCard = [...surface.querySelectorAll(CARD)].some((card) => range.intersectsNode(card));
  if (!holdsCard)
    range.startContainer.dispatchEvent(
      new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }),
    );
  // The selection's text has the line breaks that the range's lacks.
  return clipboardData.getData('text/plain') || document.getSelection()?.toString() || range.toString();
}

export function SelectionActions({
  surfaceId,
  chromeInsets = noInsets,
  onAddToPrompt,
}: SelectionActionsProps) {
  const [shown, setShown] = useState<SelectionSnapshot | null>(null);
  const tracker = useRef<ReturnType<typeof trackSurfaceSelection>>(null);
  useEffect(() => {
    const isOwn = (surface: Element) => surface.getAttribute(SURFACE_ATTRIBUTE) === surfaceId;
    tracker.current = trackSurfaceSelection(document, setShown, isOwn);
    return tracker.current.stop;
  }, [surfaceId]);
  if (!shown) return null;

  const dismiss = () => tracker.current?.dismiss();
  const add = () => {
    const words = quotedTextOf(shown).trim();
    dismiss();
    onAddToPrompt({ text: words, sourceLabel: shown.surface.getAttribute(SOURCE_LABEL_ATTRIBUTE) });
  };
  return (
    <PlacedToolbar snapshot={shown} chromeInsets={chromeInsets} onDismiss={dismiss} onAddToPrompt={add} />
  );
}

interface PlacedToolbarProps {
  snapshot: SelectionSnapshot;
  chromeInsets: ChromeInsets;
  onDismiss(): void;
  onAddToPrompt(): void;
}

function PlacedToolbar({ snapshot, chromeInsets, onDismiss, onAddToPrompt }: PlacedToolbarProps) {
  const { surface, range, scroller, scrollLayer } = snapshot;
  const { toolbarPx, dockPx } = useSyncExternalStore(chromeInsets.subscribe, chromeInsets.read);
  const toolbar = useRef<HTMLDivElement>(null);
  const dismiss = useEffectEvent(onDismiss);

  useLayoutEffect(() => {
    if (!toolbar.current) return;
    const layer = trackToolbarLayer(surface, () => dismiss());
    const stop = positionAnchoredPopup(toolbar.current, anchorOfRange(range), {
      side: 'top',
      gapPx: GAP_PX,
      strategy: scrollLayer ? 'absolute' : 'fixed',
      obscuredTopPx: toolbarPx,
      obscuredBottomPx: dockPx,
      obscuredWithin: scroller ?? undefined,
      movesWithin: scrollLayer ?? undefined,
      onVisibilityChange: layer.setVisible,
    });
    return () => {
      stop();
      layer.release();
    };
  }, [surface, range, scroller, scrollLayer, toolbarPx, dockPx]);

  return createPortal(
    <SelectionActionsToolbar ref={toolbar} onAddToPrompt={onAddToPrompt} />,
    scrollLayer ?? findOverlayLayer(),
  );
}

function SelectionActionsToolbar({
  ref,
  onAddToPrompt,
}: {
  ref: Ref<HTMLDivElement>;
  onAddToPrompt(): void;
}) {
  const say = useTranslate();
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || !isCommandKey(event, 'l', { isMac })) return;
    event.preventDefault();
    onAddToPrompt();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    document.addEventListener('keydown', listener, true);
    return () => document.removeEventListener('keydown', listener, true);
  }, []);

  return (
    <KitToolbar
      ref={ref}
      className="ui-floating tamb-selection-actions"
      aria-label={say(text.actions)}
      {...{ [TOOLBAR_ATTRIBUTE]: '' }}
      // A press would end the selection that it is about.
      onMouseDown={(event) => event.preventDefault()}
    >
      <Button
        variant="ghost"
        size="sm"
        aria-keyshortcuts={isMac ? 'Meta+L' : 'Control+L'}
        onClick={onAddToPrompt}
      >
        {say(text.addToChat)} <kbd aria-hidden>{hotkeyText('mod+l', isMac, say)}</kbd>
      </Button>
    </KitToolbar>
  );
}
