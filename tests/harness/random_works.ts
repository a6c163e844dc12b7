import { randomLabels } from './random_labels.ts';
import type { RandomWork } from './random_work.ts';

/** By the word that `node scripts/run.mjs cloud_runs 100 1 WORD` takes. */
export const randomWorks: Readonly<Record<string, RandomWork>> = { labels: randomLabels };
