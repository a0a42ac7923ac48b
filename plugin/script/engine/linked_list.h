// Lists of records that begin with the link to the next one.
#pragma once

struct ListNode {
  ListNode* next = nullptr;
};

// At the end. Nothing without a list or a node, as below.
inline void E_AddToList(ListNode** head, ListNode* node) {
  if (!head || !node) return;
  while (*head) head = &(*head)->next;
  node->next = nullptr;
  *head = node;
}

// A node that isn't in the list is left as it is.
inline void E_RemoveFromList(ListNode** head, ListNode* node) {
  if (!head || !node) return;
  while (*head && *head != node) head = &(*head)->next;
  if (!*head) return;
  *head = node->next;
  node->next = nullptr;
}
