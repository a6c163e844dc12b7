import { timeZoneDisplayName } from '../../../ui_common/pickers/time_zones/zone_labels.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';
import type { CardOptions } from '../clock_options.ts';
import { WorldCity, WorldClockSettings } from '../world_clock_settings.ts';

interface WorldClockSettingsInput {
  readonly options: CardOptions;
  /** Called with the new options after each change. */
  readonly onChange: (options: CardOptions) => void;
}

interface EditedCity {
  readonly index: number;
  readonly zone: string;
  readonly name: string;
  /** Whether the name is that of the zone, and follows it. */
  readonly isNameAutomatic: boolean;
}

/** The settings of a world clock: the list of its cities, one of them in an editor, or the choice of a zone. */
export class WorldClockSettingsState extends ViewState<WorldClockSettingsInput> {
  settings = new WorldClockSettings(this.props.options);
  edited: EditedCity | null = null;
  /** Whether the user is choosing a zone: for the city in the editor, else for a new one. */
  isPickingZone = false;
  isPreviewShown = false;

  apply(options: CardOptions): void {
    this.update(() => {
      this.settings = new WorldClockSettings(options);
    });
    this.props.onChange(options);
  }

  togglePreview(): void {
    this.update(() => {
      this.isPreviewShown = !this.isPreviewShown;
    });
  }

  edit(index: number): void {
    const city = this.settings.cities[index];
    if (!city) return;
    const { zone, name, displayName } = city;
    const isNameAutomatic = name === '' || name === timeZoneDisplayName(zone);
    this.update(() => {
      this.edited = { index, zone, name: displayName, isNameAutomatic };
    });
  }

  pickZone(): void {
    this.update(() => {
      this.isPickingZone = true;
    });
  }

  /** Goes one step back. What was not saved is dropped. */
  back(): void {
    this.update(() => {
      if (!this.isPickingZone) this.edited = null;
      this.isPickingZone = false;
    });
  }

  setName(name: string): void {
    this.change({ name, isNameAutomatic: name.trim() === '' });
  }

  /** Takes a chosen zone for the city in the editor. Without one, a city is added. */
  setZone(zone: string, name = timeZoneDisplayName(zone)): void {
    const { edited, settings } = this;
    if (!edited) this.apply(settings.withCities([...settings.cities, cityOf(zone, name)]));
    else if (edited.isNameAutomatic) this.change({ zone, name });
    else this.change({ zone });
    this.back();
  }

  saveCity(): void {
    const { edited, settings } = this;
    if (!edited) return;
    const { index, zone, isNameAutomatic } = edited;
    const name = edited.name.trim();
    const city = isNameAutomatic ? cityOf(zone, name) : new WorldCity(zone, name);
    this.edited = null;
    this.apply(settings.withCities(settings.cities.with(index, city)));
  }

  private change(changes: Partial<EditedCity>): void {
    this.update(() => {
      this.edited = this.edited && { ...this.edited, ...changes };
    });
  }
}

/** A city for the list. It keeps its name only if the zone does not give the same one. */
function cityOf(zone: string, name: string): WorldCity {
  const unnamed = new WorldCity(zone);
  return name === unnamed.displayName ? unnamed : new WorldCity(zone, name);
}
