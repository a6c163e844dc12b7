import { noteManagerKey } from './store/note_manager.ts';
