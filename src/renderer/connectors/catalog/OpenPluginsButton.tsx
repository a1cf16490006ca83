import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { useEffect, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useNavigationView } from '../../platform/navigation/views/NavigationProvider.tsx';
import { scheduleTask } from '../../platform/timing/scheduleTask.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { text } from './messages.ts';
import './OpenPluginsButton.css';
import { PluginLogoStack, usePluginLogoStack } from './PluginLogoStack.tsx';
import { useConnectorPeek } from './useCatalog.ts';

/** A shorter wait would only make the button flash. */
const BUSY_AFTER_MS = 250;

export type OpenPlugins = (() => void) & { prepare(): void };

/** The button is busy until the marketplace is there. */
export function useOpenPluginsButton(onOpenPlugins: OpenPlugins) {
  const { clock } = useClient();
  const isOverlayPending = useNavigationView().pending.overlay != null;
  const [isOpened, setIsOpened] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const isWaiting = isOpened && isOverlayPending;
  useEffect(() => {
    if (!isWaiting) return;
    const timer = createDelayPolicy({ name: 'open-plugins-busy', delayMs: BUSY_AFTER_MS, clock }).arm(() =>
      setIsBusy(true),
    );
    return () => {
      timer.dispose();
      setIsBusy(false);
      setIsOpened(false);
    };
  }, [clock, isWaiting]);
  useEffect(() => scheduleTask('warm-up', onOpenPlugins.prepare), [onOpenPlugins]);
  return {
    isBusy,
    prepare: onOpenPlugins.prepare,
    open() {
      setIsOpened(true);
      onOpenPlugins();
    },
  };
}

export function OpenPluginsRailButton({ onOpenPlugins }: { onOpenPlugins: OpenPlugins }) {
  const label = useTranslate()(text.openPlugins);
  const { isBusy, open, prepare } = useOpenPluginsButton(onOpenPlugins);
  return (
    <Tooltip content={<OpenPluginsHint label={label} />}>
      <IconButton
        variant="ghost"
        size="lg"
        icon="grid-plus"
        aria-label={label}
        isPending={isBusy}
        onClick={open}
        onFocus={prepare}
        onPointerEnter={prepare}
      />
    </Tooltip>
  );
}

/** A component of its own, so that its data is read only while it is shown. */
function OpenPluginsHint({ label }: { label: string }) {
  const peek = useConnectorPeek();
  const stack = usePluginLogoStack();
  return (
    <span className="tamb-open-plugins-hint">
      {label}
      {peek && (
        <span>
          {stack.kind === 'ready' && <PluginLogoStack logos={stack.logos} />}
          {peek}
        </span>
      )}
    </span>
  );
}
