import { runTool, type ToolResult } from './run_tool.ts';
import type { StepResult } from './step.ts';

const biome = '@biomejs/biome/bin/biome';

interface Finding {
  category: string;
  message: string;
  location: { path: string; start: { line: number; column: number } };
}

/** Looks for likely mistakes, style and formatting; one line a finding. */
export async function checkLint(folders: string[] = []): Promise<StepResult> {
  const options = [
    '--error-on-warnings',
    '--no-errors-on-unmatched',
    '--max-diagnostics=200',
    '--reporter=json',
  ];
  const { ok, stdout, output } = await runTool(biome, ['check', ...options, ...folders]);
  if (ok) return { ok, output };
  try {
    const report: { diagnostics: Finding[] } = JSON.parse(stdout);
    return { ok, output: report.diagnostics.map(describe).join('\n') };
  } catch {
    return { ok, output };
  }
}

function describe({ category, location: { path, start }, message }: Finding): string {
  if (category === 'format') return `${path}: not formatted (npm run format -- ${path})`;
  return `${path}:${start.line}:${start.column}: ${message} (${category})`;
}

/** Formats, sorts imports and mends what can be mended safely. */
export function format(folders: string[]): Promise<ToolResult> {
  return runTool(biome, ['check', '--write', '--no-errors-on-unmatched', ...folders]);
}
