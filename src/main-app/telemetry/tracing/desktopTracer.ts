import type { Tracer } from '@opentelemetry/api';
import {
  BasicTracerProvider,
  BatchSpanProcessor,
  ParentBasedSampler,
  type Sampler,
} from '@opentelemetry/sdk-trace-base';
import type { Clock } from '../../../foundation/clock.ts';
import type { SpanPost } from './otlp/postSpans.ts';
import type { PresetIdGenerator } from './presetIds.ts';
import { createOtlpTraceExporter } from './traceExporter.ts';

export interface DesktopTracer {
  tracer: Tracer;
  idGenerator: PresetIdGenerator;
  getTracer(name: string): Tracer;
  /** Sends what waits. */
  flush(): Promise<void>;
  /** Drops what waits. */
  abandon(): void;
}

export interface TracerOptions extends SpanPost {
  appVersion: string;
  platform: string;
  rootSampler: Sampler;
  tracerName: string;
  idGenerator: PresetIdGenerator;
  clock: Clock;
}

/** Undefined when the library refuses: then nothing is traced. */
export function createDesktopTracerProvider(options: TracerOptions): DesktopTracer | undefined {
  const { appVersion, platform, rootSampler, tracerName, idGenerator, clock, ...post } = options;
  try {
    const exporter = createOtlpTraceExporter({
      ...post,
      resource: {
        'service.name': 'tamb-desktop',
        'service.version': appVersion || 'unknown',
        'os.type': platform,
        'process.runtime.name': 'node',
        'process.runtime.version': process.versions.node,
        'deployment.environment': 'desktop',
      },
      clock,
    });
    const provider = new BasicTracerProvider({
      sampler: new ParentBasedSampler({ root: rootSampler }),
      idGenerator,
      spanProcessors: [new BatchSpanProcessor(exporter)],
    });
    return {
      tracer: provider.getTracer(tracerName),
      idGenerator,
      getTracer: (name) => provider.getTracer(name),
      flush: () => provider.forceFlush(),
      abandon() {
        exporter.abandon();
        void provider.shutdown().catch(() => {});
      },
    };
  } catch {
    return undefined;
  }
}
