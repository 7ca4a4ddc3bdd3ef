import { defineStore } from 'pinia'

// The home tab's own data comes with its pages.
export const useHomeStore = defineStore('homeStore', {
  actions: {
    async init() {},
    async queryMenus() {},
  },
})
