import { keepApp } from './app_versions.ts';
import { takePushes } from './pushes.ts';

keepApp();
takePushes();
