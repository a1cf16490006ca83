import { createContext, type MouseEvent, type ReactNode } from 'react';
import type { OpenReference } from '../../client/shellActions.ts';
import type { IconSize } from '../../platform/ui-kit/icon/iconLook.ts';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';

export interface ReferencePillRequest {
  iconName: IconName;
  iconSize: IconSize;
  label: string;
  title: string;
  variantClassName: string;
  onClick(event: MouseEvent): void;
}

/** A surface that opens references, and perhaps draws them, its own way. Without one, the shell opens them. */
export interface ReferenceHost {
  openReference: OpenReference;
  renderReferencePill?(pill: ReferencePillRequest): ReactNode;
}

export const ReferenceHostContext = createContext<ReferenceHost | null>(null);
