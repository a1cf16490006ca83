import { useMemo } from 'react';
import { ToolIcon, type ToolIconProps } from '../../platform/brand-icons/ToolIcon.tsx';
import type { IconReference } from '../../platform/brand-icons/resolver.ts';
import { usePluginLogos } from '../useConnectors.ts';
import { knownConnectorIcon } from '../../platform/brand-icons/knownConnectorIcon.ts';

interface ConnectorIconProps extends IconReference, Pick<ToolIconProps, 'frame'> {
  name: string;
  /** Where the connector is served. It identifies the service of a connector that the user has named. */
  address?: string | undefined;
  size: number;
}

/** A connector's icon: the app's own for a service that it knows, or else the one that the service gives. */
export function ConnectorIcon({ name, address, iconId, iconUrl, size, frame }: ConnectorIconProps) {
  const site = iconUrl ? undefined : address;
  const known = useMemo(() => iconId ?? knownConnectorIcon(name, site)?.iconId, [iconId, name, site]);
  const logo = usePluginLogos(!known && iconUrl ? [iconUrl] : [])?.[0];
  return <ToolIcon name={name} size={size} frame={frame} iconId={known} iconUrl={logo || undefined} />;
}
