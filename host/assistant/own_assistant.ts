import { type ChildProcess, spawn } from 'node:child_process';
import { dirname, join } from 'node:path';
import { createInterface } from 'node:readline';
import type { Assistant, AssistantAbilities, AssistantService } from '../../src/platform/assistant.ts';
import { PicturePackages } from './picture_packages.ts';

/** Runs the assistant's service in a process of its own: a start without it needs none of its memory. */
export class OwnAssistant implements Assistant {
  private child: ChildProcess | null = null;
  private running: Promise<AssistantService> | null = null;

  /** The script that the process runs: a part of the build, which lies in the folder of the project. */
  constructor(private readonly script: string) {}

  start(): Promise<AssistantService> {
    this.running ??= this.open();
    return this.running;
  }

  async findAbilities(): Promise<AssistantAbilities> {
    const { MODEL_URL, SPEECH_URL } = process.env;
    return { model: Boolean(MODEL_URL), speech: Boolean(SPEECH_URL), pictures: this.packages.areWanted };
  }

  async prepare(): Promise<AssistantAbilities> {
    void this.packages.install();
    return this.findAbilities();
  }

  private get packages(): PicturePackages {
    return new PicturePackages(join(dirname(this.script), '..', '..', '..'));
  }

  stop(): void {
    this.running = null;
    this.child?.kill();
  }

  private async open(): Promise<AssistantService> {
    // The process ends with its input, which the system closes however this one ends.
    const child = spawn(process.execPath, [this.script], {
      stdio: ['pipe', 'pipe', 'inherit'],
      windowsHide: true,
    });
    this.child = child;
    const line = await new Promise<string>((resolve, reject) => {
      createInterface(child.stdout).once('line', resolve);
      const end = () => {
        // The next question starts another one.
        if (this.child === child) this.running = null;
        reject(new Error('The assistant has not started'));
      };
      child.on('exit', end).on('error', end);
    });
    return JSON.parse(line);
  }
}
