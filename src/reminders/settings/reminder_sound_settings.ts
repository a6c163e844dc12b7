/*
 * Holds the state and actions behind the sound settings: choosing and previewing sounds, importing
 * a ringtone, trying out a reminder and setting how reminders ring on. The choices themselves live
 * in the app settings, and the labels are worked out from them on each read. Here are kept only
 * the busy flag, the alarm ability and the running preview. A choice is written to the settings
 * first, and the preview then reads it back from there. Imports and trials share one guard, so
 * that one runs at a time.
 */
import type { AppMoments } from '../../app_state/app_moments.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { SoundSource, Sounds } from '../../app_state/sounds.ts';
import { FormatError } from '../../base/text/format_error.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { Device } from '../../platform/device.ts';
import type { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { NotificationManager } from '../plan/notification_manager.ts';
import { completionSoundAsset } from '../sounds/completion_sounds.ts';
import type { ReminderSounds } from '../sounds/reminder_sounds.ts';
import type { SoundTest } from './sound_test.ts';

export type SoundKind = 'ringtone' | 'completion';

/** What the user asks for in the list of ringtones. */
export type RingtoneAction = 'import' | 'test';

interface SoundOption<Id> {
  readonly id: Id;
  readonly label: string;
}

type RingtoneId = AppSettings['reminderSound'];
type CompletionId = AppSettings['todoCompletionSound'];

const ringtones: readonly SoundOption<RingtoneId>[] = [
  { id: 'default', label: '默认' },
  { id: 'gentle', label: '轻柔' },
  { id: 'clear', label: '清脆' },
  { id: 'urgent', label: '醒目' },
  { id: 'none', label: '无声音' },
];

/**
 * Here 'none' is an option like the others, although the settings also keep a separate switch for
 * it. `completionId` and `selectSoundOption` translate between the two.
 */
const completionSounds: readonly SoundOption<CompletionId>[] = [
  { id: 'none', label: '无' },
  { id: 'ding', label: '叮' },
  { id: 'success', label: '成功' },
  { id: 'click', label: '点击' },
  { id: 'correct', label: '正确' },
  { id: 'notification', label: '通知' },
];

export interface ReminderSoundSettingsProps {
  readonly device: Pick<Device, 'reminders' | 'userFiles'>;
  readonly settings: AppSettings;
  readonly notifications: Pick<
    NotificationManager,
    | 'requestReminderSettingsSave'
    | 'rebuildLocalReminders'
    | 'refreshNotificationPermission'
    | 'systemNotificationsAllowed'
  >;
  readonly reminderSounds: ReminderSounds;
  readonly soundTest: SoundTest;
  /** Null where nothing can be heard. */
  readonly player: Pick<Sounds, 'prepare' | 'play'> | null;
  readonly moments: AppMoments;
  readonly toasts: ToastCenter;
}

/** The settings that say with which sounds and how reminders ring. */
export class ReminderSoundSettingsState extends ViewState<ReminderSoundSettingsProps> {
  /** Whether an import or a test is under way. */
  busy = false;
  /** Whether reminders can bring the app to the front here. */
  alarmSupported = false;
  /**
   * The number of the latest preview. A preview that is still loading compares its own number with
   * this one to learn that it was overtaken or stopped.
   */
  private preview = 0;
  /**
   * Stops the sound that is playing now; does nothing when there is none.
   */
  private stopSound: Cancel = () => {};

  override start(): void {
    const { settings, reminderSounds, moments } = this.props;
    this.listen(settings.settingsRevision, () => this.update());
    this.listen(reminderSounds.soundFallback, () => this.update());
    // A preview must not play on after the view is gone, nor, by the next line, while the app is
    // hidden.
    this.own(() => this.stopSoundPreview());
    this.own(moments.join('SoundPreview', { hidden: () => this.stopSoundPreview() }));
    void this.queryAlarmCapability();
  }

  get ringtoneLabel(): string {
    // The fallback applies when the stored id has no option, as with 'custom' while no custom file
    // is set.
    return labelOf(this.ringtoneOptions, this.props.settings.reminderSound) ?? '默认';
  }

  get completionLabel(): string {
    return labelOf(completionSounds, this.completionId) ?? '叮';
  }

  get soundFallback(): boolean {
    return this.props.reminderSounds.soundFallback.value;
  }

  optionsOf(kind: SoundKind): readonly SoundOption<RingtoneId | CompletionId>[] {
    return kind === 'ringtone' ? this.ringtoneOptions : completionSounds;
  }

  selectedOf(kind: SoundKind): RingtoneId | CompletionId {
    return kind === 'ringtone' ? this.props.settings.reminderSound : this.completionId;
  }

  /** Chooses a sound, which takes effect and is heard at once. */
  selectSoundOption(kind: SoundKind, id: string): void {
    const { settings } = this.props;
    // Both lists are searched, as 'none' occurs in each; `kind` then decides which setting
    // changes. An id that is not in the list of its kind changes nothing, but the current sound is
    // still played.
    const ringtone = this.ringtoneOptions.find(option => option.id === id);
    const completion = completionSounds.find(option => option.id === id);
    if (kind === 'ringtone' && ringtone) settings.change({ reminderSound: ringtone.id });
    if (kind === 'completion' && completion) {
      // The switch and the sound change together: 'none' gives false and 'none', 'ding' gives true
      // and 'ding'. If the switch stayed false, `completionId` would go on reporting 'none'.
      settings.change({
        todoCompletionSoundEnabled: completion.id !== 'none',
        todoCompletionSound: completion.id,
      });
    }
    this.update();
    // This has to follow the change, since the preview takes its sound from the settings and not
    // from `id`.
    void this.playSoundPreview(kind);
  }

  stopSoundPreview(): void {
    // Raising the number also cancels a preview that is still loading and has no sound to stop
    // yet.
    this.preview += 1;
    this.stopSound();
    // Without this, a second call would stop the same sound again.
    this.stopSound = () => {};
  }

  setContinuous(continuousReminders: boolean): Promise<void> {
    // The setting changes at once and stays changed if the save fails. The promise resolves then,
    // too, because the failure is told in a toast.
    this.props.settings.change({ continuousReminders });
    return this.saveReminderModeSettings();
  }

  async setMode(reminderMode: AppSettings['reminderMode']): Promise<void> {
    // Confirming the mode that is already set saves nothing.
    if (reminderMode === this.props.settings.reminderMode) return;
    this.props.settings.change({ reminderMode });
    await this.saveReminderModeSettings();
  }

  /** Does what was asked for in the list of ringtones, once that is closed. */
  run(action: RingtoneAction): Promise<void> {
    return this.runSettingsAction(() => (action === 'import' ? this.importRingtone() : this.runSoundTest()));
  }

  private get ringtoneOptions(): readonly SoundOption<RingtoneId>[] {
    const { reminderCustomFile, reminderCustomName } = this.props.settings;
    // The user's own ringtone is offered only while a file is stored for it.
    if (reminderCustomFile === null) return ringtones;
    return [...ringtones, { id: 'custom', label: reminderCustomName ?? '自定义铃声' }];
  }

  private get completionId(): CompletionId {
    const { todoCompletionSoundEnabled, todoCompletionSound } = this.props.settings;
    // The switch outranks the stored sound: with 'ding' stored and the switch off, this is 'none'.
    return todoCompletionSoundEnabled ? todoCompletionSound : 'none';
  }

  private async queryAlarmCapability(): Promise<void> {
    try {
      const { alarms } = await this.props.device.reminders.abilities();
      this.update(() => {
        this.alarmSupported = alarms;
      });
    } catch (error) {
      // `alarmSupported` then stays false, and the view leaves out the row for the mode.
      console.error('Alarm capability unavailable:', error);
    }
  }

  private async playSoundPreview(kind: SoundKind): Promise<void> {
    this.stopSoundPreview();
    // Taken after `stopSoundPreview` has raised the number, and before the first await. Taken
    // earlier, it would differ from the current number at the check below, and no preview would
    // play.
    const { preview } = this;
    const { player, toasts } = this.props;
    let sound: SoundSource | null = null;
    let isPlayable = true;
    try {
      sound = await this.chosenSound(kind);
      // With no sound to play, or without a player, `isPlayable` stays true, so choosing silence
      // shows no error.
      if (sound !== null && player) isPlayable = await player.prepare(sound);
    } catch (error) {
      console.error('[ReminderSoundSettings]', error);
      isPlayable = false;
    }
    // Another one was chosen meanwhile, or the list is closed.
    if (this.preview !== preview) return;
    if (!isPlayable) toasts.showErrorToast('无法试听铃声，请重试');
    else if (sound !== null && player) this.stopSound = player.play(sound);
  }

  private async chosenSound(kind: SoundKind): Promise<SoundSource | null> {
    if (kind === 'completion') return completionSoundAsset(this.completionId);
    return this.props.reminderSounds.readReminderSound();
  }

  private async saveReminderModeSettings(): Promise<void> {
    try {
      await this.props.notifications.requestReminderSettingsSave();
    } catch (error) {
      console.error('[ReminderSoundSettings]', error);
      this.props.toasts.showErrorToast('提醒设置更新失败，请重试');
    }
  }

  private async runSettingsAction(action: () => Promise<void>): Promise<void> {
    // The flag is checked and set before anything is awaited, so a second tap in the same moment
    // is turned away as well.
    if (this.busy) return;
    this.update(() => {
      this.busy = true;
    });
    try {
      await action();
    } catch (error) {
      console.error('[ReminderSoundSettings]', error);
      // The text of a `FormatError` is shown as it is, such as the one for a file that is too
      // large. Other errors get a general text.
      this.props.toasts.showErrorToast(error instanceof FormatError ? error.message : '设置失败，请稍后重试');
    }
    // Reached after a failure too, since the error was caught above. Otherwise the rows would stay
    // busy.
    this.update(() => {
      this.busy = false;
    });
  }

  private async importRingtone(): Promise<void> {
    const { device, reminderSounds, notifications } = this.props;
    const [file] = await device.userFiles.pick({ accept: ['.wav'] });
    // Nothing was picked, which is no error and needs no toast.
    if (!file) return;
    // The file is stored before the save is asked for. If storing fails, the save is skipped and
    // `runSettingsAction` tells the user.
    await reminderSounds.storeCustomRingtone(file);
    await notifications.requestReminderSettingsSave();
  }

  private async runSoundTest(): Promise<void> {
    const { settings, soundTest, notifications, toasts } = this.props;
    // The permission may have changed outside the app, so it is read again before it is judged.
    await notifications.refreshNotificationPermission();
    if (!settings.enableAppNotifications || !notifications.systemNotificationsAllowed.value) {
      toasts.showWarningToast('请先开启应用通知');
      return;
    }
    // The trial has to begin before the rebuild, so that the new plan can take it in.
    soundTest.begin();
    try {
      await notifications.rebuildLocalReminders();
    } catch (error) {
      // Caught here to name the cause more closely than the general text of `runSettingsAction`.
      // Returning keeps the success toast from following.
      console.error('[ReminderSoundSettings]', error);
      toasts.showErrorToast('未能安排提醒，请检查通知设置');
      return;
    }
    toasts.showSuccessToast('将在 10 秒后提醒你');
  }
}

/**
 * Undefined when no option has the id, which leaves the fallback to the caller.
 */
function labelOf(options: readonly SoundOption<string>[], id: string): string | undefined {
  return options.find(option => option.id === id)?.label;
}
