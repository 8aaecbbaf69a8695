/*
 * Defines the history page, which receives a whole task when opened.
 */
import type { RescueTask } from '@/http/groups/rescue'
import { definePageApi } from '@/shell/page-api'

export const taskHistory = definePageApi<RescueTask>('/pages/rescue/history/index', 'acceptDataFromOpenerPage')
