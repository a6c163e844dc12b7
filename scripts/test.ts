// npm test: everything that a machine can say about this project.
import { journeyEnvironment } from '../tests/harness/demo_account.ts';
import { buildApp } from './build.mjs';
import { checkLayers } from './steps/layers.ts';
import { checkLint } from './steps/lint.ts';
import { describeTests, reportSteps, type StepResult } from './steps/step.ts';
import { checkStyles } from './steps/styles.ts';
import { journeys, runTests, unitTests } from './steps/tests.ts';
import { checkTypes } from './steps/types.ts';
import { checkUnused } from './steps/unused.ts';

const results = await reportSteps({
  Types: checkTypes(),
  Lint: checkLint(),
  Layers: Promise.resolve(checkLayers()),
  Styles: checkStyles(),
  'Unused exports': checkUnused(),
  'Unit tests': runTests(unitTests),
  Build: checkBuild(),
});
// The journeys need the machine for themselves: on a busy one, a browser is slow in ways that no user sees.
results.push(...(await reportSteps({ Journeys: runTests(journeys) })));

const counts = { passed: 0, failed: 0, skipped: 0 };
for (const { tests } of results) {
  counts.passed += tests?.passed ?? 0;
  counts.failed += tests?.failed ?? 0;
  counts.skipped += tests?.skipped ?? 0;
}
const ok = results.every(result => result.ok);
console.log(ok ? '\nAll is well.' : '\nSomething failed, see above.');
console.log(describeTests(counts));
process.exit(ok ? 0 : 1);

async function checkBuild(): Promise<StepResult> {
  try {
    return { ok: true, output: await buildApp(journeyEnvironment) };
  } catch (error) {
    return { ok: false, output: String(error) };
  }
}
