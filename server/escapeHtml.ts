export { escapeHtml } from '@/kit/rules/escapeHtml';
