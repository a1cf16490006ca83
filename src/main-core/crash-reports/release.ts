import type { BuildVariant } from '../../foundation/model/addresses/clientEnvironment.ts';

/** Under which crash reports file this version of the app. */
export const releaseOf = (appVersion: string): string => `tamb@${appVersion}`;

export const crashEnvironmentOf = (variant: BuildVariant): string => variant || 'production';
