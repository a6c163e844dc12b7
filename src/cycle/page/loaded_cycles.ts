import type { Services } from '../../app_state/services.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { cycleErrorMessage } from '../rules/cycle_values.ts';
import { cycleManagerKey } from '../store/cycle_manager.ts';

interface LoadedCyclesInput {
  readonly services: Services;
}

/** Loads the records, and tells whether they are there. */
export class LoadedCyclesState extends ViewState<LoadedCyclesInput> {
  readonly cycles = this.props.services.get(cycleManagerKey);
  loadError: string | null = null;

  override start(): void {
    const loadMissing = () => void (this.cycles.isLoaded || this.load());
    // Somebody else may sign in meanwhile, whose records are not loaded yet.
    this.listen(this.cycles.revision, loadMissing);
    loadMissing();
  }

  async load(): Promise<void> {
    this.update(() => {
      this.loadError = null;
    });
    try {
      await this.cycles.whenLoaded();
    } catch (error) {
      this.loadError = `周期资料读取失败：${cycleErrorMessage(error)}`;
    }
    this.update();
  }
}
