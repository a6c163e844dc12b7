import { runTool } from './run_tool.ts';
import type { StepResult } from './step.ts';

/** Finds files and exports that nothing uses; what a test uses counts as used. */
export function checkUnused(): Promise<StepResult> {
  return runTool('knip/bin/knip.js', ['--no-progress', '--no-config-hints']);
}
