// Documents whose file is still arriving. All objects can be read even then: what is missing is only told.
#pragma once

#include <set>
#include <vector>

#include "host/api/callback.h"
#include "host/api/types.h"

namespace host {

class Loading {
 public:
  using WholeProcedure = Callback<HostBool(_t_PDDoc* doc, i8 status, void* data)>;
  using PagesProcedure = Callback<HostBool(_t_PDDoc* doc, i32 page, i32 count, i8 status, void* data)>;

  explicit Loading(_t_PDDoc* doc) : doc_(doc) {}

  bool isComplete() const { return isComplete_; }
  void begin();  // nothing but the first bytes is there
  void arrive(i32 pages, i8 status);

  void fetch(i32 first, i32 count);
  void requestWhole(WholeProcedure procedure, void* data);
  void requestPages(i32 first, i32 count, PagesProcedure procedure, void* data);

 private:
  struct WholeRequest {
    WholeProcedure procedure;
    void* data;
  };
  struct PagesRequest {
    i32 next, end;
    PagesProcedure procedure;
    void* data;
  };
  void noteArrived(i32 pages);
  bool isThere(i32 page) const { return isComplete_ || arrived_.count(page); }
  void answerRequests(i8 status);
  bool answer(PagesRequest& request, i8 status);

  _t_PDDoc* doc_;
  bool isComplete_ = true;
  std::set<i32> arrived_;
  std::vector<WholeRequest> wholeRequests_;
  std::vector<PagesRequest> pagesRequests_;
};

// For the test driver: the file of this document is incomplete from now on, and its next pages arrive
// (status 1), fail (2) or are cancelled (3).
void beginLoading(_t_PDDoc* doc);
void deliverPages(_t_PDDoc* doc, i32 pages, i8 status);
bool isLoading(_t_PDDoc* doc);

}  // namespace host
