import type { BootSnapshot } from '../../../contracts/host/bootSnapshot.ts';

export function applyTheme({ resolved }: BootSnapshot['theme']): void {
  document.documentElement.dataset.theme = resolved;
}
