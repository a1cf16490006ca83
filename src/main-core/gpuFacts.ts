import type { Life } from '../desktop-runtime/contract/life.ts';
import { brandedEnumOf, boundedTelemetryToken } from '../foundation/log/telemetryValues.ts';
import { isUnknownRecord } from '../foundation/validate/records.ts';
import type { DesktopReportBuffer, DesktopReportFields } from './desktopReports.ts';

const gpuStatuses = [
  'enabled',
  'enabled_on',
  'enabled_force',
  'enabled_readback',
  'disabled_software',
  'disabled_off',
  'disabled_off_ok',
  'unavailable_software',
  'unavailable_off',
  'unavailable_off_ok',
] as const;

/** A status that only a later browser knows becomes "unknown". */
const gpuStatus = brandedEnumOf(gpuStatuses, 'unknown');
export type GpuStatus = ReturnType<typeof gpuStatus>;

export interface GpuDevice {
  vendorId?: number;
  deviceId?: number;
  driverVersion?: string;
  active?: boolean;
}

export interface GpuReading {
  /** A change of the setting takes effect at the next launch. */
  hwAccelEnabledAtLaunch: boolean;
  gpuRasterization: GpuStatus;
  gpuCompositing: GpuStatus;
  activeDevice: GpuDevice | null;
}

export interface GpuFacts {
  readFacts(): Promise<GpuReading>;
  readGpuCompositing(): GpuStatus;
  reportInfoShape(report: DesktopReportBuffer['reportDesktopGpuInfo']): Promise<void>;
}

export function createGpuFacts(
  hwAccelEnabledAtLaunch: boolean,
  gpu: Pick<Life['graphics'], 'features' | 'devices'>,
): GpuFacts {
  const statusOf = (feature: string) => gpuStatus(gpu.features()[feature]);
  /** Null where the information can't be read. */
  const readInformation = async () => {
    try {
      return (await gpu.devices()) ?? null;
    } catch {
      return null;
    }
  };
  const readGpuCompositing = () => statusOf('gpu_compositing');

  return {
    async readFacts() {
      const devices = devicesOf(await readInformation()) ?? [];
      return {
        hwAccelEnabledAtLaunch,
        gpuRasterization: statusOf('rasterization'),
        gpuCompositing: readGpuCompositing(),
        activeDevice: devices.find(({ active }) => active) ?? devices[0] ?? null,
      };
    },
    readGpuCompositing,
    async reportInfoShape(report) {
      const information = await readInformation();
      if (information !== null) report('info', gpuInfoReportFields(information));
    },
  };
}

/** Null for information that has no list of devices. */
function devicesOf(information: unknown): GpuDevice[] | null {
  if (!isUnknownRecord(information) || !Array.isArray(information.devices)) return null;
  return information.devices.map((device: unknown) => {
    const { vendorId, deviceId, driverVersion, active } = isUnknownRecord(device) ? device : {};
    return {
      ...(typeof vendorId === 'number' && { vendorId }),
      ...(typeof deviceId === 'number' && { deviceId }),
      ...(typeof driverVersion === 'string' && driverVersion !== '' && { driverVersion }),
      ...(typeof active === 'boolean' && { active }),
    };
  });
}

function gpuInfoReportFields(information: unknown): DesktopReportFields<'desktopGpuInfo'> {
  const devices = devicesOf(information);
  if (!devices) return {};
  const fields = devices.slice(0, 4).flatMap(({ vendorId, deviceId, driverVersion, active }, index) => [
    [`device${index}_vendor_id`, vendorId],
    [`device${index}_device_id`, deviceId],
    [`device${index}_driver_version`, boundedTelemetryToken(driverVersion)],
    [`device${index}_active`, active],
  ]);
  return {
    device_count: devices.length,
    ...Object.fromEntries(fields.filter(([, value]) => value !== undefined)),
  };
}
