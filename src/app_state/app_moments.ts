import type { Cancel } from '../base/time/clock.ts';
import type { StartTask } from './folder_start.ts';
import { ServiceKey } from './services.ts';

/** What a feature does at each moment in the life of the window. A step that fails or hangs costs only itself. */
interface MomentSteps {
  /**
   * All data are loaded, and the first page has nothing more urgent to do. Steps run one after the other, in the order
   * in which features have joined.
   */
  started(): unknown;
  /** Stores at once what still waits: the window goes out of sight and may not live on, or another one takes over. */
  save(): unknown;
  hidden(): unknown;
  /**
   * Somebody looks again after so many milliseconds, or the machine has slept. Timers stood still meanwhile: what is due is
   * worked out from the clock.
   */
  back(away: number): unknown;
  /** Another window takes over or the app ends, and waits for this step, but not for long. All is saved by then. */
  closed(): unknown;
}

export type Moment = keyof MomentSteps;

/**
 * Knows which feature does what at which moment. Features join in the `start.ts` of their folder, views while they are
 * in sight.
 */
export class AppMoments {
  private readonly joined = new Set<readonly [label: string, steps: Partial<MomentSteps>]>();

  /** Adds steps under a label for the log. The result removes them. */
  join(label: string, steps: Partial<MomentSteps>): Cancel {
    const entry = [label, steps] as const;
    this.joined.add(entry);
    return () => this.joined.delete(entry);
  }

  tasksAt(moment: Moment, away = 0): readonly StartTask[] {
    return [...this.joined].flatMap(([label, steps]) =>
      steps[moment] ? { label, run: () => steps[moment]?.(away) } : [],
    );
  }
}

export const appMomentsKey = new ServiceKey<AppMoments>('appMoments');
