import { type ComponentType, useEffect } from 'react';
import { focusOpenComposer } from '../../chat/composer/intake/fillComposer.ts';
import { useOverlayStack } from '../../chat/stage/overlayStack.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useClient } from '../../client/useClient.tsx';
import { isKeyHandled, markKeyHandled } from '../../platform/input/unusedEscape.ts';
import type { ShellPanels } from './shellPanels.ts';

export interface SidePanelProps {
  agentId: string;
  /** Null for a Bot that the roster doesn't list. */
  agentName: string | null;
  onClose(): void;
}

export interface SidePanelViews {
  outline?: ComponentType<SidePanelProps>;
  asyncTasks?: ComponentType<SidePanelProps>;
}

/** The open side panels; the one that was raised last comes last, and so lies in front. */
export function SidePanelStack({ panels, views }: { panels: ShellPanels; views: SidePanelViews }) {
  const { outlineAgentId, asyncTasksAgentId } = panels;
  const outline = views.outline && outlineAgentId !== null && (
    <SidePanelFrame
      key={`outline:${outlineAgentId}`}
      View={views.outline}
      agentId={outlineAgentId}
      stackGeneration={panels.outlineStackGeneration}
      onClose={panels.closeFullConversation}
    />
  );
  const tasks = views.asyncTasks && asyncTasksAgentId !== null && (
    <SidePanelFrame
      key={`tasks:${asyncTasksAgentId}`}
      View={views.asyncTasks}
      agentId={asyncTasksAgentId}
      stackGeneration={panels.asyncTasksStackGeneration}
      onClose={panels.closeAsyncTasks}
    />
  );
  return panels.raisedSidePanel === 'outline' ? [tasks, outline] : [outline, tasks];
}

interface SidePanelFrameProps extends Omit<SidePanelProps, 'agentName'> {
  View: ComponentType<SidePanelProps>;
  stackGeneration: number;
}

/** Gives a panel its place among the overlays, and closes it on Escape while it is the topmost. */
function SidePanelFrame({ View, agentId, stackGeneration, onClose }: SidePanelFrameProps) {
  const client = useClient();
  const agent = useAgentRow(agentId);
  const { name } = useAgentLabel(agent);
  const { isTop } = useOverlayStack({ raiseGeneration: stackGeneration });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || isKeyHandled(event) || !isTop()) return;
      markKeyHandled(event);
      onClose();
    };
    addEventListener('keydown', onKeyDown);
    return () => removeEventListener('keydown', onKeyDown);
  }, [isTop, onClose]);
  // The menu item that opened it is gone, so the focus goes to the chat.
  useEffect(
    () => () => {
      if (document.activeElement === document.body) focusOpenComposer(client);
    },
    [client],
  );
  return <View agentId={agentId} agentName={agent ? name : null} onClose={onClose} />;
}
