import type { BusObject, DesktopBus } from './bus.ts';

const STATUS = 'org.a11y.Status';
const PROPERTIES: BusObject = {
  service: 'org.a11y.Bus',
  path: '/org/a11y/bus',
  interface: 'org.freedesktop.DBus.Properties',
  isOptional: true,
};

interface AccessibilityStatus {
  IsEnabled: boolean;
  ScreenReaderEnabled?: boolean;
}

/** Whether the user works with a screen reader or the like. False unless the desktop says so. */
export function createAssistiveTech() {
  let isUsed = false;
  return {
    isUsed: () => isUsed,
    async follow(bus: DesktopBus): Promise<void> {
      const read = async () => {
        const status = await bus.ask<AccessibilityStatus>(PROPERTIES, 'GetAll', 's', STATUS);
        isUsed = status.IsEnabled || status.ScreenReaderEnabled === true;
      };
      // If a read fails, the last answer still holds.
      bus.onSignal(PROPERTIES, 'PropertiesChanged', () => void read().catch(() => {}));
      await read();
    },
  };
}
