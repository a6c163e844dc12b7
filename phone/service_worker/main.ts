/*
 * Sets up the service worker at start, so events find their listeners.
 */
import { keepApp } from './app_versions.ts';
import { takePushes } from './pushes.ts';
import { takeSharedFiles } from './shared_files.ts';
import { sendUnsentReminders } from './unsent_reminders.ts';

keepApp();
takePushes();
takeSharedFiles();
sendUnsentReminders();
