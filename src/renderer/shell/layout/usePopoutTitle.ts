import { useEffect } from 'react';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useClient } from '../../client/useClient.tsx';

/** A chat's own window bears the name of its Bot, by which the system's window list tells it apart. */
export function usePopoutTitle(): void {
  const { name } = useAgentLabel(useAgentRow(useClient().desktop.popoutAgentId ?? ''));
  useEffect(() => {
    if (name !== '') document.title = name;
  }, [name]);
}
