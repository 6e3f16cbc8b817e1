export { DialogueBackground as default } from '@/ui/icons/DialogueBackground';
