import type { BootSnapshot } from '../../../contracts/host/bootSnapshot.ts';

export function wearTheme({ resolved }: BootSnapshot['theme']): void {
  document.documentElement.dataset.theme = resolved;
}
